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

// The drawn rebate is told first: the wheel turns to it before anything else shows it.
RechargeRebateProxy::RechargeRebateProxy()
    : ActivityRecords(ActivityDefine::LIMIT_RECHARGEREBATE_ID, &Lists::rechargeInfos) {
  onMessage<230050>([this](const Turned& answer) {
    if (answer.rs != 0) return sendUpdate();  // another turn can be asked for
    change(answer.info.activityId) = answer.info;
    MsgCenter::sendNotification(AppEvent::PROXY_RECHARGEREBATE_AFTER_TURN, answer.info.activityId);
    tell();
  });
  onGranted<230051>([this](const Taken& answer) {
    RechargeRebateInfo& info = change(answer.activityId);
    info.currentGold = info.condition = info.rebate = 0;
    tell();
  });
  onMessage<230052>([this](const Recharged& push) { set(push.info); });
}

bool RechargeRebateProxy::turn(int activityId) { return ask<230050>(WhichActivity{activityId}); }
bool RechargeRebateProxy::take(int activityId) { return askGift<230051>(WhichActivity{activityId}); }
