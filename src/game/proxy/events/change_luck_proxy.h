// The fortune wheel, a limited activity with two wheels: what the player recharges brings draws on either.
#pragma once
#include "game/proxy/events/activity_records.h"

struct FortuneInfo {
  int id = 0;  // the activity's id
  // Draws left on either wheel: those from recharges, and today's free ones.
  int times1 = 0, times2 = 0, freeTimes1 = 0, freeTimes2 = 0;
  FIELDS(id, times1, times2, freeTimes1, freeTimes2)

  // How many free draws, and how many draws in all, are left on a wheel.
  int free(int wheel) const { return std::max(0, wheel == 1 ? freeTimes1 : freeTimes2); }
  int times(int wheel) const { return free(wheel) + std::max(0, wheel == 1 ? times1 : times2); }
};
struct FortuneDraw {
  int activityId = 0, wheel = 0;  // wheel: 1 or 2
  int rewardId = 0;               // a row of CurrentRewardConfig
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_CHANGE_LUCK_INFO;  // after every change
inline constexpr Event<FortuneDraw> PROXY_CHANGE_LUCK_DRAWN;
}  // namespace AppEvent

class ChangeLuckProxy final : public ActivityRecords<&FortuneInfo::id> {
 public:
  ChangeLuckProxy();
  bool draw(int activityId, int wheel);

  // What the server is asked, and what it tells by itself.
  enum Command { DRAW = 230059, DRAWS_CHANGED = 230060 };

 private:
  void onNewDay(FortuneInfo& info) const override;
  int badge(const FortuneInfo& info) const override { return info.times(1) + info.times(2); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_CHANGE_LUCK_INFO); }
};
