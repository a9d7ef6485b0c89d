#include "game/proxy/events/activity_rank_proxy.h"

#include "framework/look_up.h"

namespace {

struct Request {
  int activityid = 0;
  FIELDS(activityid)
};

}  // namespace

ActivityRankProxy::ActivityRankProxy() {
  onMessage<GET_RANKING>([this](const ActivityRanking& answer, const Request& asked) {
    rankings_[asked.activityid] = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, asked.activityid);
  });
}

void ActivityRankProxy::resetAttr() { rankings_.clear(); }

void ActivityRankProxy::askRanking(int activityId) { query<GET_RANKING>(Request{activityId}); }

const ActivityRanking* ActivityRankProxy::getRankInfoById(int activityId) const {
  return lookUp(rankings_, activityId);
}

ActivityRankInfo ActivityRankProxy::getOwnPlace(int activityId) const {
  const ActivityRanking* ranking = getRankInfoById(activityId);
  return ranking ? ranking->myRankInfo : ActivityRankInfo();
}
