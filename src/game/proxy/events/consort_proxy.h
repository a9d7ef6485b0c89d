// Courting an adviser, a limited activity: each visit brings an adviser, and the featured one thinks better of the player.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct ConsortInfoData {
  int activityId = 0;
  int freeTime = 0;  // free visits used today
  int intimacy = 0;
  int64_t score = 0;
  FIELDS(activityId, freeTime, intimacy, score)
};
struct Courted {
  int activityId = 0;
  std::vector<int> getids = {};  // the advisers who came, in that order
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_CONSORT_INFO;  // after every change
inline constexpr Event<Courted> PROXY_PLAY_CONSORT_ANIMA;
}  // namespace AppEvent

class ConsortProxy final : public ActivityRecords<&ConsortInfoData::activityId> {
 public:
  ConsortProxy();
  Row getConsortCfgData(int activityId) const { return getRules(activityId); }
  int getFeatured(int activityId) const;  // the featured adviser; 0: none
  int getFreeTimes(int activityId) const;
  bool court(int activityId, int times);  // once or five times; a single visit is free while one is left

  // What the server is asked.
  enum Command { COURT = 230041 };

 private:
  void onNewDay(ConsortInfoData& info) const override { info.freeTime = 0; }
  int badge(const ConsortInfoData& info) const override { return getFreeTimes(info.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_CONSORT_INFO); }
};
