// The texts that the player reads, by number. Placeholders are {}.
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
  // What a result of the server means, by command and code ("20004-3"); empty when there is nothing to say.
  static std::string errorInfo(const std::string& key);

 private:
  static std::string format(int number, fmt::format_args values);
};
