// The messages that the client's models ask for or hear, as their code says: clientMessages("ask") are those of
// request<80005>(...), requestWithContext<MOVE_CITY>(...) and the like.
#pragma once
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

#include "support/folders.h"

struct ModelCode {                        // of a header and its .cpp
  std::string calls;                      // the lines that may hold such calls
  std::multimap<std::string, int> named;  // MOVE_CITY = 80005; two classes may give different messages the same name
  std::set<std::string> known;            // the models whose names it can use, by path without ending
};

inline std::map<std::string, ModelCode> readModels() {
  const std::string include = "#include \"";
  const std::regex name("(\\w+) = (\\d{4,6})\\b");
  std::map<std::string, ModelCode> models;
  for (const auto& file : std::filesystem::recursive_directory_iterator(inSource("src/game"))) {
    if (!file.is_regular_file()) continue;
    const std::string path = std::filesystem::relative(file, inSource("src")).replace_extension().string();
    ModelCode& model = models[path];
    model.known.insert(path);

    std::ifstream code(file.path());
    for (std::string line; std::getline(code, line);) {
      if (line.starts_with(include)) model.known.insert(line.substr(include.size(), line.rfind(".h") - include.size()));
      if (line.find(">(") != line.npos) model.calls += line + '\n';
      if (line.find(" = ") == line.npos) continue;
      for (std::sregex_iterator found(line.begin(), line.end(), name), end; found != end; ++found)
        model.named.emplace((*found)[1], std::stoi((*found)[2]));
    }
  }
  return models;
}

// `functions`: how their names begin, as a regular expression.
inline std::set<int> clientMessages(const std::string& functions) {
  static const std::map<std::string, ModelCode> models = readModels();
  const std::regex call("\\b(?:" + functions + ")\\w*<(?:\\w+::)?(\\w+)>");
  std::set<int> messages;
  for (const auto& [path, model] : models) {
    for (std::sregex_iterator found(model.calls.begin(), model.calls.end(), call), end; found != end; ++found) {
      const std::string message = (*found)[1];
      if (std::isdigit(message[0])) messages.insert(std::stoi(message));
      for (const std::string& place : model.known) {
        const auto known = models.find(place);
        if (known == models.end()) continue;
        const auto [first, last] = known->second.named.equal_range(message);
        for (auto named = first; named != last; ++named) messages.insert(named->second);
      }
    }
  }
  return messages;
}
