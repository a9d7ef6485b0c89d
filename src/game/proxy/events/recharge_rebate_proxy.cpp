#include "game/proxy/events/recharge_rebate_proxy.h"

namespace {

struct Lists {
  std::vector<RechargeRebateInfo> rechargeInfos;
  FIELDS(rechargeInfos)
};
struct Turned {
  int rs = 0;
  RechargeRebateInfo info;
  FIELDS(rs, info)
};
struct Taken {
  int rs = 0, activityId = 0;
  FIELDS(rs, activityId)
};
struct Recharged {
  RechargeRebateInfo info;
  FIELDS(info)
};

}  // namespace

// After a turn the wheel is told first: it turns to the drawn rebate before anything else shows it.
RechargeRebateProxy::RechargeRebateProxy()
    : ActivityRecords(ActivityDefine::LIMIT_RECHARGEREBATE_ID, &Lists::rechargeInfos) {
  onMessage<TURN_WHEEL>([this](const Turned& answer) {
    if (answer.rs != 0) return sendUpdate();  // another turn can be asked for
    records_[answer.info.activityId] = answer.info;
    MsgCenter::sendNotification(AppEvent::PROXY_RECHARGEREBATE_AFTER_TURN, answer.info.activityId);
    notifyScreens();
  });
  onGranted<TAKE_REBATE>([this](const Taken& answer) {
    RechargeRebateInfo& info = editRecord(answer.activityId);
    info.currentGold = info.condition = info.rebate = 0;
    notifyScreens();
  });
  onMessage<WHEEL_CHANGED>([this](const Recharged& push) { updateRecord(push.info); });
}

bool RechargeRebateProxy::turn(int activityId) { return request<TURN_WHEEL>(WhichActivity{activityId}); }
bool RechargeRebateProxy::take(int activityId) { return requestFree<TAKE_REBATE>(WhichActivity{activityId}); }
