#include "game/proxy/events/spring_squib_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/reward_manager.h"
#include "game/winnings.h"

namespace {

struct Squibs {
  std::vector<SquibInfo> squibInfos;
  FIELDS(squibInfos)
};
struct KindleRequest {
  int activityId = 0, pos = 0;
  FIELDS(activityId, pos)
};

}  // namespace

SquibProxy::SquibProxy() : ActivityRecords(ActivityDefine::LIMIT_SPRING_SQUIB_ID, &Squibs::squibInfos) {
  onGranted<KINDLE>([this](const ResultAnswer&, const KindleRequest& request) {
    auto& lit = editRecord(request.activityId).pos;
    lit.push_back(request.pos);
    SquibKindled kindled{request.activityId, request.pos, getRewards(int(lit.size()))};
    showWinnings(AppEvent::PROXY_SQUIB_AFTER_KINDLE, kindled, kindled.rewards);
    notifyScreens();
  });
  followRole({PlayerPowerDefine::POWER_today_charge});
}

int64_t SquibProxy::getCharge() {
  return std::max<int64_t>(0, proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_today_charge));
}

int SquibProxy::getEarned() {
  auto isReached = [](Row row) { return getCharge() >= row.num("recharge"); };
  return int(std::ranges::count_if(ConfigDataManager::table(ConfigData::FirecrackerConfig), isReached));
}

int SquibProxy::getSquibCanTouchTime(int activityId) const {
  return std::clamp(getEarned() - int(recordOf(activityId).pos.size()), 0, ALL);
}

std::vector<RewardItem> SquibProxy::getRewards(int nth) {
  Row row = ConfigDataManager::find(ConfigData::FirecrackerConfig, nth);
  return RewardManager::rewardGroupToArray(row.cells<int>("reward"));
}

bool SquibProxy::kindle(int activityId, int pos) { return request<KINDLE>(KindleRequest{activityId, pos}); }
