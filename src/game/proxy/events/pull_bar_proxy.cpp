#include "game/proxy/events/pull_bar_proxy.h"

#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "game/winnings.h"

namespace {

struct LabaRequest {
  int activityId = 0, type = 0;
  FIELDS(activityId, type)
};
struct LabaAnswer {
  int rs = 0;
  LabaInfo labaInfo;
  FIELDS(rs, labaInfo)
};

}  // namespace

LabaProxy::LabaProxy() : ActivityRecords(ActivityDefine::LIMIT_ACTION_LABA_ID) {
  onMessage<DRAW>([this](const LabaAnswer& answer) {
    const LabaInfo& info = answer.labaInfo;
    if (answer.rs == 0) records_[info.activityId] = info;
    notifyScreens();
    if (answer.rs == 0 && info.type != LabaInfo::INFORMATION)
      showWinnings(AppEvent::PROXY_LABA_DRAWN, info, getPrizes(info));
  });
}

// The server tells what a draw costs when it is asked.
void LabaProxy::onNewRecord(LabaInfo& info, const LimitActivityInfo&) const {
  query<DRAW>(LabaRequest{info.activityId, LabaInfo::INFORMATION});
}

void LabaProxy::onRefused() {
  for (const auto& [activityId, info] : records_) query<DRAW>(LabaRequest{activityId, LabaInfo::INFORMATION});
}

bool LabaProxy::draw(int activityId, LabaInfo::Type type) { return request<DRAW>(LabaRequest{activityId, type}); }

// Ten draws are one draw whose prizes count ten times.
std::vector<RewardItem> LabaProxy::getPrizes(const LabaInfo& drawn) {
  Row won = ConfigDataManager::find(ConfigData::LaBaRewardConfig, drawn.rewardgroupId);
  auto prizes = RewardManager::getFirstOfEach(won.cells<int>("reward"));
  if (drawn.type == LabaInfo::TEN)
    for (RewardItem& prize : prizes) prize.num *= 10;
  return prizes;
}
