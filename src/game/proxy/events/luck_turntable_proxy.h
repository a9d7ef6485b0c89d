// The luck turntable, a limited activity: recharging earns spins, and some are free each day.
#pragma once
#include "game/proxy/events/activity_records.h"

struct LuckyCoronaInfo {
  int id = 0;                    // the activity's id
  int times = 0, freeTimes = 0;  // spins left, and how many of them are free
  int currentGold = 0;           // gold recharged towards the next spin
  FIELDS(id, times, freeTimes, currentGold)
};
struct LuckSpin {
  int activityId = 0;
  // The prize at which the needle stops, also after ten spins: a row of CurrentRewardConfig.
  int rewardId = 0;
  std::vector<RewardItem> rewards;
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_LUCK_TURNTABLE_INFO;
inline constexpr Event<LuckSpin> PROXY_LUCK_TURNTABLE_SPIN;
}  // namespace AppEvent

class LuckTurntableProxy final : public ActivityRecords<&LuckyCoronaInfo::id> {
 public:
  LuckTurntableProxy();
  bool spin(int activityId, int times);  // times: 1 or 10

  // What the server is asked, and what it tells by itself.
  enum Command { SPIN = 230057, SPINS_CHANGED = 230058 };

 private:
  void onNewDay(LuckyCoronaInfo& info) const override;
  int badge(const LuckyCoronaInfo& info) const override { return info.times; }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_LUCK_TURNTABLE_INFO); }
};
