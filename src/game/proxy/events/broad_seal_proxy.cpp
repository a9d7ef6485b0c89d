#include "game/proxy/events/broad_seal_proxy.h"

#include <climits>

#include "game/winnings.h"

namespace {

struct Seals {
  std::vector<BroadSealInfo> broadSealInfs;
  FIELDS(broadSealInfs)
};
struct DrawRequest {
  int activityId = 0, time = 0;
  FIELDS(activityId, time)
};
struct Drawn {
  int rs = 0, activityId = 0, time = 0;
  std::vector<BroadSealInfo::Post> posInfos;
  FIELDS(rs, activityId, time, posInfos)
};
struct PostRequest {
  int activityId = 0, pos = 0;
  FIELDS(activityId, pos)
};
struct Bought {
  int rs = 0, activityId = 0, pos = 0;
  FIELDS(rs, activityId, pos)
};
struct Composed {
  int rs = 0, activityId = 0;
  std::vector<RewardItem> rewardList;
  FIELDS(rs, activityId, rewardList)
};

}  // namespace

BroadSealProxy::BroadSealProxy() : ActivityRecords(ActivityDefine::LIMIT_BROADSEAL_ID, &Seals::broadSealInfs) {
  onGranted<DRAW>([this](const Drawn& answer) {
    BroadSealInfo& info = editRecord(answer.activityId);
    const bool isFree = answer.time == 0;
    if (isFree) ++info.freeTime;

    SealDraw draw{answer.activityId};
    for (const BroadSealInfo::Post& post : answer.posInfos) {
      const int won = post.num - info.numOfPieces(post.pos);
      if (won == 0) continue;
      addPieces(info, post.pos, won);
      draw.changePosInfos.push_back(post.pos);
    }

    MsgCenter::sendNotification(AppEvent::PROXY_BROADSEAL_COLLECT, draw);
    notifyScreens();
  });

  onGranted<BUY_PIECES>([this](const Bought& answer) {
    const int pieces = getRules(answer.activityId).num("buyTime");
    addPieces(editRecord(answer.activityId), answer.pos, pieces);
    notifyScreens();
  });

  onGranted<COMPOSE>([this](const Composed& answer) {
    const int pieces = getRules(answer.activityId).num("costTime");  // of each kind
    BroadSealInfo& info = editRecord(answer.activityId);
    for (int pos = 1; pos <= PIECES; ++pos) addPieces(info, pos, -pieces);
    notifyScreens();
    const SealComposed composed{answer.activityId, answer.rewardList};
    showWinnings(AppEvent::PROXY_BROADSEAL_COMPOSE, composed, composed.rewardList);
  });
}

void BroadSealProxy::addPieces(BroadSealInfo& info, int pos, int num) {
  BroadSealInfo::Post* post = lookUp(info.broadPostInfos, pos, &BroadSealInfo::Post::pos);
  if (!post) post = &info.broadPostInfos.emplace_back(BroadSealInfo::Post{pos});
  post->num = std::max(0, post->num + num);
}

int BroadSealProxy::getPrice(int activityId, int times) const {
  return LimitedActivityProxy::getPrice(getRules(activityId), "lotteryPrice", times);
}

int BroadSealProxy::getBroadSealFreeTime(int activityId) const {
  return freeLeft(activityId, getRules(activityId).num("freeTime"), recordOf(activityId).freeTime);
}

int BroadSealProxy::getBroadSealIsCanComposeNum(int activityId) const {
  const BroadSealInfo& info = recordOf(activityId);
  int least = INT_MAX;
  for (int pos = 1; pos <= PIECES; ++pos) least = std::min(least, info.numOfPieces(pos));
  return least / std::max(1, getRules(activityId).num("costTime"));
}

bool BroadSealProxy::draw(int activityId, int times) { return request<DRAW>(DrawRequest{activityId, times}); }
bool BroadSealProxy::buy(int activityId, int pos) { return request<BUY_PIECES>(PostRequest{activityId, pos}); }
bool BroadSealProxy::compose(int activityId) { return request<COMPOSE>(WhichActivity{activityId}); }
