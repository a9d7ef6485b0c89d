// Rebates for what was recharged: each day by steps, and a large one for all of it together.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct VipRebateTier {  // a step of the day's rebates
  int effctid = 0;      // a row of VipGoConfig
  int isGet = 0;        // 1: the rebate was taken
  FIELDS(effctid, isGet)
};
struct VipRebateInfo {
  int activityid = 0;
  int num = 0, allnum = 0;  // gold recharged today, and since the activity began
  int allnumGet = 0;        // 1: the large rebate, for all of it together, was taken
  std::vector<VipRebateTier> vipgoinfo;
  FIELDS(activityid, num, allnum, allnumGet, vipgoinfo)
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_VIPREBATEVIEW;
}

class VipRebateProxy final : public ActivityRecords<&VipRebateInfo::activityid> {
 public:
  VipRebateProxy();
  static Row totalTier();               // the row of the large rebate
  bool take(int activityId, int tier);  // tier: a row of VipGoConfig

  // What the server is asked, and what it tells by itself.
  enum Command { RECHARGED = 230020, TAKE_REBATE = 230021 };

 private:
  void onNewDay(VipRebateInfo& info) const override;
  int badge(const VipRebateInfo& info) const override;
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPREBATEVIEW); }
};
