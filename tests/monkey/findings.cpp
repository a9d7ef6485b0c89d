#include "monkey/findings.h"

#include <fmt/format.h>

#include <filesystem>
#include <iostream>
#include <regex>

#include "platform/core/files.h"
#include "server/message_json.h"
#include "support/folders.h"

namespace {
constexpr std::string_view kFoundMark = "FOUND ", kLookedMark = "LOOKED ";

// The JSON that follows the sign; nothing for other lines, and for one that was cut off.
std::optional<Json> behind(std::string_view sign, const std::string& line) try {
  return line.starts_with(sign) ? std::optional(Json::parse(line.substr(sign.size()))) : std::nullopt;
} catch (const std::exception&) {
  return {};
}
}  // namespace

std::string Finding::line() const {
  Json all = {what, example, trail};
  return std::string(kFoundMark) + all.dump();
}

std::optional<Finding> Finding::read(const std::string& line) {
  auto all = behind(kFoundMark, line);
  return all ? std::optional(Finding{(*all)[0], (*all)[1], (*all)[2]}) : std::nullopt;
}

std::string Looked::line() const {
  Json all = Json::array();
  for (const std::string& panel : panels) all.push_back(panel);
  return std::string(kLookedMark) + all.dump();
}

std::optional<Looked> Looked::read(const std::string& line) {
  auto all = behind(kLookedMark, line);
  if (!all) return {};
  Looked looked;
  for (const Json& panel : *all) looked.panels.insert(panel);
  return looked;
}

std::set<std::string> Looked::all() {
  static const std::regex name("constexpr auto NAME = \"(\\w+)\"");
  std::set<std::string> names;
  for (const char* folder : {"src/modules", "src/component/widget"}) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(inSource(folder))) {
      if (!file.is_regular_file()) continue;
      const std::string code = Files::readFile(file.path().string());
      for (std::sregex_iterator found(code.begin(), code.end(), name), end; found != end; ++found)
        names.insert((*found)[1]);
    }
  }
  return names;
}

void Findings::add(const Finding& found, const std::string& by) {
  Group& group = all_[found.what];
  if (group.count++ == 0 || found.trail.size() < group.shortest.trail.size()) {
    group.shortest = found;
    group.by = by;
  }
}

void Findings::print() const {
  for (const auto& [what, group] : all_) {
    std::cout << fmt::format("\n{} x {}\n    {}\n    {}: {}\n", group.count, what, group.shortest.example, group.by,
                             group.shortest.trail);
  }
}
