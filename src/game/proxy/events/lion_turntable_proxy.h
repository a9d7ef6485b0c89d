// The lion turntable, a limited activity: a spin wins one, three or five soldiers of a kind.
#pragma once
#include "game/proxy/events/activity_records.h"

struct LionTurntableInfo {
  int activityId = 0;
  int freeTime = 0;                         // free spins used today
  int soldierNum = 0, lastSoldierType = 0;  // what was won last; 0: nothing yet
  FIELDS(activityId, freeTime, soldierNum, lastSoldierType)
};
struct LionSpin {
  int activityId = 0, soldierNum = 0, soldierType = 0, times = 0;
  RewardItem won() const { return {GamePowerConfig::Soldier, soldierType, int64_t(soldierNum) * times}; }
};

namespace AppEvent {
inline constexpr Event<LionSpin> PROXY_LIONTURN_CONSCRIPT;
inline constexpr Event<> PROXY_UPDATE_LIONTURNINFO;
}  // namespace AppEvent

class LionTurntableProxy final : public ActivityRecords<&LionTurntableInfo::activityId> {
 public:
  LionTurntableProxy();
  static Row getRules(int activityId) { return proxy<LimitedActivityProxy>().getRules(activityId); }
  int getLionTurnFreeTime(int activityId) const;             // free spins left
  bool spin(int activityId, int times, int lockedType = 0);  // the kind of soldiers that the player has locked; 0: none

 private:
  void renew(LionTurntableInfo& info) const override { info.freeTime = 0; }
  int count(const LionTurntableInfo& info) const override { return getLionTurnFreeTime(info.activityId); }
  void changed() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_LIONTURNINFO); }
};
