// A wheel that draws how much gold the player has to recharge, and what part of it he then gets back.
#pragma once
#include "game/proxy/events/activity_records.h"

struct RechargeRebateInfo {
  int activityId = 0;
  int currentGold = 0;            // gold recharged since the draw
  int condition = 0, rebate = 0;  // the gold to recharge, and percent of it; 0: nothing was drawn
  int freeTime = 0;               // turns that were used
  bool isReady() const { return condition != 0 && currentGold >= condition; }
  FIELDS(activityId, currentGold, condition, rebate, freeTime)
};

namespace AppEvent {
inline constexpr Event<> PROXY_RECHARGEREBATE_INFO_UPDATE;
inline constexpr Event<int> PROXY_RECHARGEREBATE_AFTER_TURN;  // the activity whose wheel has turned
}  // namespace AppEvent

class RechargeRebateProxy final : public ActivityRecords<&RechargeRebateInfo::activityId> {
 public:
  RechargeRebateProxy();
  bool turn(int activityId);
  bool take(int activityId);

  // What the server is asked, and what it tells by itself.
  enum Command { TURN_WHEEL = 230050, TAKE_REBATE = 230051, WHEEL_CHANGED = 230052 };

 private:
  int badge(const RechargeRebateInfo& info) const override { return info.isReady(); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_RECHARGEREBATE_INFO_UPDATE); }
};
