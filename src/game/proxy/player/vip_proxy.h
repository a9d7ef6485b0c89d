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
  // A newer server may have raised the player above all levels that this client's tables know. For such a level
  // getVipNum returns 0, and getPrivilege what the highest known level gives: it is for what the player could hardly
  // play without, such as marches.
  int getVipLevel() const;
  int getKnownLevel() const { return std::min(getVipLevel(), getMaxVIPLv()); }
  int getPrivilege(std::string_view column) const { return getVipNum(column, getKnownLevel()); }
  int getVipNum(std::string_view column) const { return getVipNum(column, getVipLevel()); }
  static int getVipNum(std::string_view column, int level);
  int getNextLevel(std::string_view column) const;  // the next level that gives more of this; 0: none does
  static int getMaxVIPLv();
  static int64_t getExperience(int level);  // the experience at which the level is reached
  static int getGatheringBonus(int level);  // percent by which the player gathers faster
};
