#include "game/proxy/events/parts_god_proxy.h"

#include "game/winnings.h"

namespace {

struct ForgeRequest {
  int type = 0, activityId = 0;
  FIELDS(type, activityId)
};

}  // namespace

ForgingProxy::ForgingProxy() : ActivityRecords(ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID) {
  onGranted<FORGE>([this](const Forged& answer, int activityId) {
    ForgingRecord& record = editRecord(activityId);
    record.score = answer.jifen;
    if (answer.type == FREE) ++record.used;
    notifyScreens();
    Forged forged = answer;
    forged.activityId = activityId;
    showWinnings(AppEvent::PROXY_ACTIVITY_PARTSGOD_GETREWARD, forged, forged.rewards());
  });
}

int ForgingProxy::getPartsGodFreeTime(int activityId) const {
  return freeLeft(activityId, getRules(activityId).num("freetime"), recordOf(activityId).used);
}

bool ForgingProxy::forge(int activityId, Type type) {
  return requestWithContext<FORGE>(activityId, ForgeRequest{type, activityId});
}
