// Collecting blessings, a limited activity: things from the bag are exchanged for them.
#pragma once
#include "game/proxy/events/activity_records.h"

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_COLLECTBLESS;
}

struct BlessRecord {
  int activityId = 0;  // how many blessings can be collected follows from the bag
};

class BlessProxy final : public ActivityRecords<&BlessRecord::activityId> {
 public:
  BlessProxy();
  static int getCollectBlessFullNumber();  // how many blessings the things in the bag are enough for
  bool collect(int activityId, int blessing);

  // What the server is asked.
  enum Command { COLLECT = 230031 };

 private:
  int badge(const BlessRecord&) const override { return getCollectBlessFullNumber(); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_COLLECTBLESS); }
};
