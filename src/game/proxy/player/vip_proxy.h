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
  // His level, or the highest of the tables: a newer server may have raised him above all of these.
  int getKnownLevel() const { return std::min(getVipLevel(), getMaxVIPLv()); }
  // What he plays with all day, such as his marches: he keeps it at a level that only a newer client knows.
  int getPrivilege(std::string_view column) const { return getVipNum(column, getKnownLevel()); }
  // Of further queues and bonuses, such a level gives none until its row is there.
  int getVipNum(std::string_view column) const { return getVipNum(column, getVipLevel()); }
  static int getVipNum(std::string_view column, int level);
  int getNextLevel(std::string_view column) const;  // the first one that gives more of it; 0: none does
  static int getMaxVIPLv();
  static int64_t getExperience(int level);  // with which the level is reached
  static int getGatheringBonus(int level);  // percent
};
