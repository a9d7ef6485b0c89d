// Cleans what a player types for others to see: banned words and unusual symbols become "**".
#pragma once
#include <string>
#include <string_view>

class FilterWordManager {
 public:
  static std::string wordFilter(std::string_view text);
};
