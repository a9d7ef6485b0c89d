#include "game/proxy/events/consort_proxy.h"

#include "game/winnings.h"

namespace {

struct Courtings {
  std::vector<ConsortInfoData> courteousActivityInfos;
  FIELDS(courteousActivityInfos)
};
struct CourtRequest {
  int activityId = 0, time = 0;
  FIELDS(activityId, time)
};
struct CourtAnswer {
  int rs = 0;
  std::vector<ConsortInfoData> courteousActivityInfo;
  std::vector<int> getids;
  FIELDS(rs, courteousActivityInfo, getids)
};

}  // namespace

ConsortProxy::ConsortProxy() : ActivityRecords(ActivityDefine::LIMIT_CONSORT_ID, &Courtings::courteousActivityInfos) {
  onGranted<COURT>([this](const CourtAnswer& answer, int activityId) {
    updateRecords(answer.courteousActivityInfo);
    showWinnings(AppEvent::PROXY_PLAY_CONSORT_ANIMA, {activityId, answer.getids}, advisersWon(answer.getids));
  });
}

int ConsortProxy::getFeatured(int activityId) const {
  const auto& assigned = getConsortCfgData(activityId).cells<int>("assignID");
  return assigned.empty() ? 0 : assigned[0];
}

int ConsortProxy::getFreeTimes(int activityId) const {
  return freeLeft(activityId, getConsortCfgData(activityId).num("freeTime"), recordOf(activityId).freeTime);
}

bool ConsortProxy::court(int activityId, int times) {
  return requestWithContext<COURT>(activityId, CourtRequest{activityId, times});
}
