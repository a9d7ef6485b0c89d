// The lever slot, a limited activity: three reels, a free draw a day, one or ten for gold.
#pragma once
#include "game/proxy/events/activity_records.h"

struct LabaInfo {
  enum Type { INFORMATION = 0, FREE = 1, ONE = 2, TEN = 10 };
  int activityId = 0;
  int free = 0;  // 1: today's free draw waits
  int price = 0, tenPrice = 0;
  int type = INFORMATION;  // what was asked for: a Type
  int rewardgroup = 0;     // what there is to win
  int rewardgroupId = 0;   // what was drawn, a row of LaBaRewardConfig
  FIELDS(activityId, free, price, tenPrice, type, rewardgroup, rewardgroupId)
};

namespace AppEvent {
inline constexpr Event<> PROXY_LABA_INFO;  // after every answer, refused or not
inline constexpr Event<LabaInfo> PROXY_LABA_DRAWN;
}  // namespace AppEvent

class LabaProxy final : public ActivityRecords<&LabaInfo::activityId> {
 public:
  LabaProxy();
  bool draw(int activityId, LabaInfo::Type type);
  static std::vector<RewardItem> getPrizes(const LabaInfo& drawn);

  // What the server is asked.
  enum Command { DRAW = 230003 };  // also asks what a draw costs

 private:
  void onNewRecord(LabaInfo& info, const LimitActivityInfo& activity) const override;
  void onNewDay(LabaInfo& info) const override { info.free = 1; }
  int badge(const LabaInfo& info) const override { return info.free == 1; }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_LABA_INFO); }
  void onRefused() override;
};
