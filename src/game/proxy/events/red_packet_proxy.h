// An activity that sells one large offer. The coins from its red packets pay a part of it, the rest is gold.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct RedPacketCoins {
  int id = 0;  // of the activity
  int num = 0;
  FIELDS(id, num)
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_ACTVIEW;
}

class RedPacketProxy final : public ActivityRecords<&RedPacketCoins::id> {
 public:
  RedPacketProxy();
  static Row offerOf(int activityId);  // in RedBagConfig
  int64_t goldFor(int activityId) const;
  bool buy(int activityId) { return askAbout<230016>(activityId, WhichOne{activityId}); }

 private:
  void add(int activityId, int64_t coins);
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ACTVIEW); }
};
