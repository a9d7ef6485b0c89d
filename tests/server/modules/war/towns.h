// Which legion holds which town. The wars over towns change it.
#pragma once
#include "server/world.h"

struct Towns {
  std::map<int, std::string> holders;  // by town; free ones are missing, or have an empty name
  struct War {
    std::string by = {};  // the legion that has declared it
    int64_t ends = 0;
  };
  std::map<int, War> wars;  // by town

  std::string holderOf(int town) const { return lookUpOrEmpty(holders, town); }
  int heldBy(const std::string& legion) const {
    return legion.empty() ? 0 : int(std::ranges::count(holders, legion, [](const auto& held) { return held.second; }));
  }
};
