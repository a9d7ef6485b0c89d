#include "game/proxy/player/promotion_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

namespace {

struct TypeRequest {
  int type = 0;  // how command is paid for (1: with gold, 0: with tokens), or a grant's row in PrestigeGiveConfig
  FIELDS(type)
};
struct GrantAnswer {
  int rs = 0, type = 0;
  FIELDS(rs, type)
};
struct StateRequest {
  int state = 0;  // the server doesn't read it
  FIELDS(state)
};
struct StateAnswer {
  int rs = 0;
  std::optional<int> state;
  FIELDS(rs, state)
};

int soldiersAt(int commandLevel) {
  return ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", commandLevel}}).num("command");
}

}  // namespace

PromotionProxy::PromotionProxy() {
  onGranted<LEVEL_UP>([this] { notifyScreens(Promotion::LEVEL); });
  onGranted<RAISE_MILITARY_RANK>([this] { notifyScreens(Promotion::MILITARY_RANK); });
  onGranted<BUY_PROSPERITY>([this] { notifyScreens(Promotion::PROSPERITY); });
  // The role's new level may come before this answer or after it, so the gain is counted from the level at the request.
  onGranted<RAISE_COMMAND>([this](const ResultAnswer&, int levelBefore) {
    notifyScreens(Promotion::COMMAND, soldiersAt(levelBefore + 1) - soldiersAt(levelBefore));
  });
  onGranted<TAKE_PRESTIGE>([this](const GrantAnswer& answer) {
    constexpr int taken = 1;
    proxy<RoleProxy>().setPrestigeState(taken);
    notifyScreens(Promotion::PRESTIGE,
                  ConfigDataManager::find(ConfigData::PrestigeGiveConfig, answer.type).num("prestige"));
  });
  onGranted<ASK_PRESTIGE_STATE>([](const StateAnswer& answer) {
    if (answer.state) proxy<RoleProxy>().setPrestigeState(*answer.state);
  });
}

void PromotionProxy::notifyScreens(Promotion::Kind kind, int gain) {
  MsgCenter::sendNotification(AppEvent::PROXY_PROMOTED, {kind, gain});
}

bool PromotionProxy::raiseCommand(bool withGold) {
  int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_commandLevel);
  return requestWithContext<RAISE_COMMAND>(level, TypeRequest{withGold});
}

bool PromotionProxy::takePrestige(int grantId) { return requestFree<TAKE_PRESTIGE>(TypeRequest{grantId}); }
void PromotionProxy::askPrestigeState() const { query<ASK_PRESTIGE_STATE>(StateRequest{}); }

int64_t PromotionProxy::priceOfProsperity(int64_t prosperity, int64_t mostProsperity) {
  constexpr int64_t pointsPerGold = 50;
  auto priceUpTo = [prosperity](int64_t target) {
    const int64_t missing = target - prosperity;
    return std::max<int64_t>(0, missing + pointsPerGold - 1) / pointsPerGold;  // rounded up
  };
  auto state = RoleProxy::calcBoomState(prosperity, mostProsperity);
  return state.isLow ? 2 * priceUpTo(state.threshold) : priceUpTo(mostProsperity);
}
