// An activity that sells one large offer. The coins from its red packets pay a part of it, the rest is gold.
#pragma once
#include "game/proxy/events/activity_records.h"

struct RedPacketCoins {
  int id = 0;   // the activity's id
  int num = 0;  // the coins that the player holds
  FIELDS(id, num)
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_ACTVIEW;
}

class RedPacketProxy final : public ActivityRecords<&RedPacketCoins::id> {
 public:
  RedPacketProxy();
  int64_t goldFor(int activityId) const;  // the part of the price that the coins don't pay
  bool buy(int activityId) { return requestWithContext<BUY>(activityId, IdRequest{activityId}); }

  // What the server is asked, and what it tells by itself.
  enum Command { COINS_CHANGED = 230015, BUY = 230016 };

 private:
  void addCoins(int activityId, int64_t coins);
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ACTVIEW); }
};
