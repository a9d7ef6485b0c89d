#include "game/proxy/events/day_turntable_proxy.h"

#include "game/proxy/events/wheel_prizes.h"
#include "game/proxy/player/role_proxy.h"
#include "game/winnings.h"

namespace {

struct Tables {
  std::vector<TurnTableInfo> turntableInfos;
  FIELDS(turntableInfos)
};
struct SpinRequest {
  int times = 0, activityId = 0;
  FIELDS(times, activityId)
};
struct Spun {
  int rs = 0;
  std::vector<int> rewards;
  int64_t jifen = 0;
  FIELDS(rs, rewards, jifen)
};

}  // namespace

TurnTableProxy::TurnTableProxy()
    : ActivityRecords(ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID, &Tables::turntableInfos) {
  onGranted<SPIN>([this](const Spun& answer, int activityId) {
    TurnTableInfo& info = editRecord(activityId);
    info.times += int(answer.rewards.size());
    info.jifen = answer.jifen;
    notifyScreens();
    showWinnings(AppEvent::PROXY_UPDATE_ZPVIEW, {activityId, answer.rewards}, prizesOf(answer.rewards));
  });
  followRole({PlayerPowerDefine::POWER_all_spend_coin, PlayerPowerDefine::POWER_vipLevel});
}

TurnTableProxy::Spins TurnTableProxy::getZPCount(int activityId) const {
  const auto& role = proxy<RoleProxy>();
  if (!proxy<LimitedActivityProxy>().getLimitActivityInfoById(activityId)) return {};
  Row rules = getRules(activityId);
  const bool isNoble = role.getRoleAttrValue(PlayerPowerDefine::POWER_vipLevel) > 0;
  const int free = isNoble ? 1 + rules.num("condition") : 1;
  const int goldPerSpin = std::max(1, rules.num("limit"));
  const int64_t spentToday = role.getRoleAttrValue(PlayerPowerDefine::POWER_all_spend_coin);
  const int all = asCount(spentToday / goldPerSpin + free);
  const int used = recordOf(activityId).times;
  return {std::max(0, all - used), all};
}

bool TurnTableProxy::spin(int activityId, int times) {
  return requestWithContext<SPIN>(activityId, SpinRequest{times, activityId});
}
