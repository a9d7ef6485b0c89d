// Treasure boxes for gold. The player's VIP level decides how many of each kind he may buy in a day.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct VipBoxTimesInfo {
  int activityId = 0, boxType = 0, boxTimes = 0;  // boxTimes: how many were bought today
  FIELDS(activityId, boxType, boxTimes)
};
struct VipBoxRecord {
  int activityId = 0;
  // How many were bought today, by the kind of box. The server tells of every kind that is for sale.
  std::map<int, int> bought;
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_VIPBOXVIEW;
}

class VIPBoxProxy final : public ActivityRecords<&VipBoxRecord::activityId> {
 public:
  VIPBoxProxy();
  void initSyncData(const Message& snapshot) override;

  static Row boxOf(int activityId, int type);    // the row of VipBoxConfig
  int getTimes(int activityId, int type) const;  // how many of these boxes the player may still buy today
  bool buy(int activityId, int type, int num);

  // What the server is asked.
  enum Command { BUY_BOXES = 230014 };

 private:
  void storeTimes(const std::vector<VipBoxTimesInfo>& infos);
  void onNewDay(VipBoxRecord& record) const override;
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPBOXVIEW); }
};
