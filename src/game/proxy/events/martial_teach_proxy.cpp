#include "game/proxy/events/martial_teach_proxy.h"

#include "game/winnings.h"

namespace {

struct Lists {
  std::vector<MartialInfo> martialInfos;
  FIELDS(martialInfos)
};
struct LearnRequest {
  int activityId = 0, times = 0;
  int type = 0;  // the teacher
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
    const MartialLesson lesson{request.activityId, answer.rewardList};
    showWinnings(AppEvent::PROXY_AFTER_MARTIALLEARN, lesson, lesson.rewards);
    MartialInfo& info = editRecord(request.activityId);
    const bool wasFree = request.times == 0;
    if (wasFree) ++info.free;
    info.learnTimes = answer.learnTimes;
    notifyScreens();
  });
}

int MartialTeachProxy::getMartialFreeTime(int activityId) const {
  constexpr int freeLessons = 1;  // a day
  return freeLeft(activityId, freeLessons, recordOf(activityId).free);
}

bool MartialTeachProxy::learn(int activityId, int teacher, int times) {
  return request<LEARN>(LearnRequest{activityId, times, teacher});
}
