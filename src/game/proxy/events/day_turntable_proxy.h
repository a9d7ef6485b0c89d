// The daily turntable, a limited activity: a spin a day is free, gold that the player spends brings more, and each prize
// has points.
#pragma once
#include "game/proxy/events/activity_records.h"

struct TurnTableInfo {
  int id = 0;         // the activity's id
  int times = 0;      // spins used today
  int64_t jifen = 0;  // points
  FIELDS(id, times, jifen)
};
struct TurnTableSpin {
  int activityId = 0;
  // Rows of CurrentRewardConfig, in the order in which they were won.
  std::vector<int> rewards = {};
};

namespace AppEvent {
inline constexpr Event<TurnTableSpin> PROXY_UPDATE_ZPVIEW;
inline constexpr Event<> PROXY_RESET_TTDATA;  // after every change
}  // namespace AppEvent

class TurnTableProxy final : public ActivityRecords<&TurnTableInfo::id> {
 public:
  struct Spins {
    int left = 0, all = 0;  // today's
  };

  TurnTableProxy();
  Spins getZPCount(int activityId) const;
  bool spin(int activityId, int times);

  // What the server is asked.
  enum Command { SPIN = 230022 };

 private:
  void onNewDay(TurnTableInfo& info) const override { info.times = 0; }
  int badge(const TurnTableInfo& info) const override { return getZPCount(info.id).left; }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_RESET_TTDATA); }
};
