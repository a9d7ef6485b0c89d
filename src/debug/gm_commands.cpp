#include "debug/gm_commands.h"

#include "framework/string_utils.h"
#include "game/game_ui.h"
#include "platform/core/files.h"
#include "platform/core/phone_bridge.h"

GmLines typedLines(std::string_view typed, const std::string& preset) {
  if (typed.empty()) return {};
  const bool isNumber = typed[0] >= '0' && typed[0] <= '9';
  if (!isNumber) return {preset + std::string(typed)};

  std::vector<std::string> words = StringUtils::splitString(typed, " ");
  if (words.size() % 2 == 1) words.emplace_back("0");
  GmLines lines;
  for (size_t i = 0; i < words.size(); i += 2) lines.push_back(preset + words[i] + " " + words[i + 1]);
  return lines;
}

GmLines levelLines(int64_t level, int64_t change) {
  constexpr int64_t lowest = 1, highest = 60;
  const int64_t levelsLeft = change > 0 ? highest - level : level - lowest;
  const int64_t levels = std::min(levelsLeft, std::abs(change));
  if (levels <= 0) return {};
  return {(change > 0 ? "zb add 407 110 " : "zb reduce 407 110 ") + std::to_string(levels)};
}

std::string CommandFile::path() const { return Files::writablePath() + name_; }
bool CommandFile::create() const { return !Files::exists(path()) && Files::writeFile(path(), content_); }

GmLines CommandFile::lines() const {
  GmLines lines;
  for (const std::string& line : StringUtils::splitString(Files::readFile(path()), "\r\n")) {
    if (std::string_view text = StringUtils::trim(line); !text.empty() && !text.starts_with("--"))
      lines.emplace_back(text);
  }
  return lines;
}

void CommandFile::edit() const {
  create();
  const bool isOpen = PhoneBridge::current().call("openFile", path()).value_or(false);
  if (!isOpen) GameUi::current().showSysMessage(path());
}
