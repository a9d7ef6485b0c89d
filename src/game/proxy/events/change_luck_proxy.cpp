#include "game/proxy/events/change_luck_proxy.h"

#include "game/proxy/events/wheel_prizes.h"
#include "game/winnings.h"

namespace {

struct Fortunes {
  std::vector<FortuneInfo> fortuneInfos;
  FIELDS(fortuneInfos)
};
struct DrawRequest {
  int activityId = 0, type = 0;
  FIELDS(activityId, type)
};
struct Drawn {
  int rs = 0, rewardId = 0;
  FortuneInfo fortuneInfo;
  FIELDS(rs, rewardId, fortuneInfo)
};

}  // namespace

ChangeLuckProxy::ChangeLuckProxy() : ActivityRecords(ActivityDefine::LIMIT_CHANGELUCK_ID, &Fortunes::fortuneInfos) {
  onGranted<DRAW>([this](const Drawn& answer, const DrawRequest& request) {
    updateRecord(answer.fortuneInfo);
    showWinnings(AppEvent::PROXY_CHANGE_LUCK_DRAWN, {request.activityId, request.type, answer.rewardId},
                 prizesOf({answer.rewardId}));
  });
  onMessage<DRAWS_CHANGED>([this](const Fortunes& push) { updateRecords(push.fortuneInfos); });
}

void ChangeLuckProxy::onNewDay(FortuneInfo& info) const {
  Row rules = getRules(info.id);
  if (!rules) return;
  info.freeTimes1 = rules.num("freeTimes1");
  info.freeTimes2 = rules.num("freeTimes2");
}

bool ChangeLuckProxy::draw(int activityId, int wheel) { return request<DRAW>(DrawRequest{activityId, wheel}); }
