// What the player's VIP level gives.
#pragma once
#include <string_view>

#include "game/proxy/basic_proxy.h"

// Columns of VipDataConfig.
struct VipDefine {
  static constexpr std::string_view VIP_BULIDQUEUE = "bulidqueue";  // build queues
  static constexpr std::string_view VIP_WAITQUEUE = "waitqueue";    // more orders for each building that produces
};

class VipProxy final : public BasicProxy {
 public:
  int getVipLevel() const;
  // The level whose privileges he has here: on a newer server his own may be higher than all that the tables know.
  int getKnownLevel() const { return std::min(getVipLevel(), getMaxVIPLv()); }
  int getVipNum(std::string_view column) const { return getVipNum(column, getKnownLevel()); }
  static int getVipNum(std::string_view column, int level);
  int getNextLevel(std::string_view column) const;  // the first one that gives more of it; 0: none does
  static int getMaxVIPLv();
  static int64_t getExperience(int level);  // with which the level is reached
  static int getGatheringBonus(int level);  // percent
};
