// Seven days on which a recharge counts. Days that were missed can be made up for. The more days count, the more
// chests open.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/limited_activity_proxy.h"

struct RoleInfoChange;

struct DayRechargeInfo {
  int nowDay = 0;             // today's number, from 1; 0: no such activity runs
  std::vector<int> day;       // the days that count
  std::vector<int> hasgetId;  // the rewards that were taken
  FIELDS(nowDay, day, hasgetId)
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_ACTVIEW_DAYRECHARGE;
}

class DayRechargeProxy final : public BasicProxy {
 public:
  static constexpr int DAYS = 7;
  DayRechargeProxy();
  void initSyncData(const Message& snapshot) override;
  void resetCountSyncData() override;
  void resetAttr() override;

  const DayRechargeInfo& getDayRechargeInfos() const { return info_; }
  static Row rules();                 // the running activity's row of DayRechargeConfig
  static std::vector<Row> rewards();  // its rows of DayRewardConfig
  static int64_t rechargedToday();    // gold
  bool isCharged(int day) const { return std::ranges::count(info_.day, day) > 0; }
  bool isTaken(const Row& reward) const { return std::ranges::count(info_.hasgetId, reward.num("ID")) > 0; }
  bool isReady(const Row& reward) const { return !isTaken(reward) && reward.num("day") <= int(info_.day.size()); }
  int getMissedDays() const;
  int64_t getCatchUpPrice() const;  // gold for all missed days; while there are none, for one day

  bool catchUp();
  bool take(const std::vector<int>& rewards);

  // What the server is asked.
  enum Command { CATCH_UP = 230037, TAKE_REWARDS = 230038 };

 private:
  static const LimitActivityInfo* activity();
  void setInfo(const std::vector<DayRechargeInfo>& infos);
  void onRoleChanged(const RoleInfoChange& change);
  void countToday();
  void notifyScreens();

  DayRechargeInfo info_;
};
