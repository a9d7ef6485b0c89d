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

// The JSON that follows the mark; nothing for other lines, and for one that was cut off.
std::optional<Json> readBehind(std::string_view mark, const std::string& line) try {
  if (!line.starts_with(mark)) return {};
  return Json::parse(line.substr(mark.size()));
} catch (const std::exception&) {
  return {};
}
}  // namespace

std::string Finding::asLine() const {
  const Json parts = {fault, example, trail};
  return std::string(kFoundMark) + parts.dump();
}

std::optional<Finding> Finding::read(const std::string& line) {
  const std::optional<Json> parts = readBehind(kFoundMark, line);
  if (!parts) return {};
  return Finding{(*parts)[0], (*parts)[1], (*parts)[2]};
}

std::string LookedAt::asLine() const { return std::string(kLookedMark) + Json(panels).dump(); }

std::optional<LookedAt> LookedAt::read(const std::string& line) {
  const std::optional<Json> names = readBehind(kLookedMark, line);
  if (!names) return {};
  LookedAt lookedAt;
  for (const Json& panel : *names) lookedAt.panels.insert(panel);
  return lookedAt;
}

std::set<std::string> LookedAt::allPanels() {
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

void Findings::add(const Finding& finding, const std::string& command) {
  Group& group = groups_[finding.fault];
  ++group.count;
  const bool isFirst = group.count == 1;
  if (isFirst || finding.trail.size() < group.shortest.trail.size()) {
    group.shortest = finding;
    group.command = command;
  }
}

void Findings::print() const {
  for (const auto& [fault, group] : groups_) {
    std::cout << fmt::format("\n{} x {}\n    {}\n    {}: {}\n", group.count, fault, group.shortest.example,
                             group.command, group.shortest.trail);
  }
}
