// The martial teaching, a limited activity: lessons for gold, and a free one each day.
#pragma once
#include "game/proxy/events/activity_records.h"

struct MartialInfo {
  int activityId = 0;
  int free = 0;        // free lessons used today
  int learnTimes = 0;  // lessons in all
  FIELDS(activityId, free, learnTimes)
};
struct MartialLesson {
  int activityId = 0;
  std::vector<RewardItem> rewards;
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_MARTIALINFO;
inline constexpr Event<MartialLesson> PROXY_AFTER_MARTIALLEARN;  // sent before PROXY_UPDATE_MARTIALINFO
}  // namespace AppEvent

class MartialTeachProxy final : public ActivityRecords<&MartialInfo::activityId> {
 public:
  MartialTeachProxy();
  int getMartialFreeTime(int activityId) const;
  // teacher: a row of MartialTeachConfig; times: 0 for the free lesson
  bool learn(int activityId, int teacher, int times);

  // What the server is asked.
  enum Command { LEARN = 230032 };

 private:
  void onNewDay(MartialInfo& info) const override { info.free = 0; }
  int badge(const MartialInfo& info) const override { return getMartialFreeTime(info.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_MARTIALINFO); }
};
