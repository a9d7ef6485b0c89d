#include "game/proxy/events/lion_turntable_proxy.h"

#include "game/winnings.h"

namespace {

struct Lists {
  std::vector<LionTurntableInfo> leoneInfo;
  FIELDS(leoneInfo)
};
struct SpinRequest {
  int activityId = 0, draftType = 0;  // draftType: the number of spins, 1 or 10
  std::optional<int> lockType = {};
  FIELDS(activityId, draftType, lockType)
};
struct SpinAnswer {
  int rs = 0;
  LionTurntableInfo info;
  int draftType = 0;
  FIELDS(rs, info, draftType)
};

}  // namespace

LionTurntableProxy::LionTurntableProxy() : ActivityRecords(ActivityDefine::LIMIT_LIONTURNTABLE_ID, &Lists::leoneInfo) {
  onGranted<SPIN>([this](const SpinAnswer& answer, int activityId) {
    LionTurntableInfo info = answer.info;
    info.activityId = activityId;
    updateRecord(info);
    LionSpin spin{activityId, info.soldierNum, info.lastSoldierType, answer.draftType};
    showWinnings(AppEvent::PROXY_LIONTURN_CONSCRIPT, spin, {spin.won()});
  });
}

int LionTurntableProxy::getLionTurnFreeTime(int activityId) const {
  return freeLeft(activityId, getRules(activityId).num("freeTime"), recordOf(activityId).freeTime);
}

bool LionTurntableProxy::spin(int activityId, int times, int lockedType) {
  SpinRequest request{activityId, times};
  if (lockedType != 0) request.lockType = lockedType;
  return requestWithContext<SPIN>(activityId, request);
}
