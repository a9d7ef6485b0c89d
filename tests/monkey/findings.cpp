#include "monkey/findings.h"

#include <fmt/format.h>

#include <iostream>

#include "server/message_json.h"

namespace {
constexpr std::string_view mark = "FOUND ";
}

std::string Finding::line() const {
  Json all = {what, example, trail};
  return std::string(mark) + all.dump();
}
std::optional<Finding> Finding::read(const std::string& line) {
  if (!line.starts_with(mark)) return {};
  try {
    Json all = Json::parse(line.substr(mark.size()));
    return Finding{all[0], all[1], all[2]};
  } catch (const std::exception&) {  // the line was cut off
    return {};
  }
}

void Findings::add(const Finding& found, const std::string& by) {
  Group& group = all_[found.what];
  if (group.count++ == 0 || found.trail.size() < group.shortest.trail.size()) group.shortest = found, group.by = by;
}
void Findings::print() const {
  for (const auto& [what, group] : all_)
    std::cout << fmt::format("\n{} x {}\n    {}\n    {}: {}\n", group.count, what, group.shortest.example, group.by,
                             group.shortest.trail);
}
