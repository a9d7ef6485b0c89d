// The lion turntable, a limited activity: a spin wins one, three or five soldiers of a kind, ten spins at once win ten
// times as many. For a higher price the player can lock the kind that he has won last: then he wins it again.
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
  int getLionTurnFreeTime(int activityId) const;             // the free spins that are left today
  bool spin(int activityId, int times, int lockedType = 0);  // lockedType: a kind of soldiers; 0: none

  // What the server is asked.
  enum Command { SPIN = 230045 };

 private:
  void onNewDay(LionTurntableInfo& info) const override { info.freeTime = 0; }
  int badge(const LionTurntableInfo& info) const override { return getLionTurnFreeTime(info.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_LIONTURNINFO); }
};
