#include "game/proxy/events/luck_turntable_proxy.h"

#include "game/winnings.h"

namespace {

struct Lists {
  std::vector<LuckyCoronaInfo> luckyCoronaInfos;
  FIELDS(luckyCoronaInfos)
};
struct SpinRequest {
  int activityId = 0, type = 0;
  FIELDS(activityId, type)
};
struct SpinAnswer {
  int rs = 0;
  LuckyCoronaInfo luckyCoronaInfo;
  std::vector<RewardItem> rewards;
  int rewardId = 0;
  FIELDS(rs, luckyCoronaInfo, rewards, rewardId)
};

}  // namespace

LuckTurntableProxy::LuckTurntableProxy()
    : ActivityRecords(ActivityDefine::LIMIT_LUCKTURNTABLE_ID, &Lists::luckyCoronaInfos) {
  onGranted<SPIN>([this](const SpinAnswer& answer) {
    updateRecord(answer.luckyCoronaInfo);
    showWinnings(AppEvent::PROXY_LUCK_TURNTABLE_SPIN, {answer.luckyCoronaInfo.id, answer.rewardId, answer.rewards},
                 answer.rewards);
  });
  onMessage<SPINS_CHANGED>([this](const Lists& push) { updateRecords(push.luckyCoronaInfos); });
}

void LuckTurntableProxy::onNewDay(LuckyCoronaInfo& info) const {
  int free = getRules(info.id).num("freeTimes");
  info.times += free - info.freeTimes;
  info.freeTimes = free;
}

bool LuckTurntableProxy::spin(int activityId, int times) { return request<SPIN>(SpinRequest{activityId, times}); }
