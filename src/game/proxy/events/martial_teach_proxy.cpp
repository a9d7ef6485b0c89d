#include "game/proxy/events/martial_teach_proxy.h"

#include "game/winnings.h"

namespace {

// What the server is asked.
enum Command { LEARN = 230032 };

struct Lists {
  std::vector<MartialInfo> martialInfos;
  FIELDS(martialInfos)
};
struct LearnRequest {
  int activityId = 0, times = 0, type = 0;
  FIELDS(activityId, times, type)
};
struct LearnAnswer {
  int rs = 0, learnTimes = 0;
  std::vector<RewardItem> rewardList;
  FIELDS(rs, learnTimes, rewardList)
};

}  // namespace

MartialTeachProxy::MartialTeachProxy() : ActivityRecords(ActivityDefine::LIMIT_MARTIALTEACH_ID, &Lists::martialInfos) {
  onGranted<LEARN>([this](const LearnAnswer& answer, const LearnRequest& request) {
    showWinnings(AppEvent::PROXY_AFTER_MARTIALLEARN, {request.activityId, answer.rewardList}, answer.rewardList);
    MartialInfo& info = change(request.activityId);
    if (request.times == 0) ++info.free;
    info.learnTimes = answer.learnTimes;
    tell();
  });
}

int MartialTeachProxy::getMartialFreeTime(int activityId) const { return freeLeft(activityId, 1, of(activityId).free); }

bool MartialTeachProxy::learn(int activityId, int teacher, int times) {
  return request<LEARN>(LearnRequest{activityId, times, teacher});
}
