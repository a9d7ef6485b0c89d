// The texts that the player reads, by their number in the table TextWords. Placeholders are {}.
//
//   GameUi::current().showSysMessage(TextWords::get(116, VersionManager::getVersionStr()));
#pragma once
#include <fmt/core.h>

#include <string>

class TextWords {
 public:
  template <class... A>
  static std::string get(int number, const A&... values) {
    return format(number, fmt::make_format_args(values...));
  }

 private:
  static std::string format(int number, fmt::format_args values);
};
