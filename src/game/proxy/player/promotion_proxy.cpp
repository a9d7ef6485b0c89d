#include "game/proxy/player/promotion_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

namespace {

struct Kind {
  int type = 0;  // how command is paid for (1: with gold, 0: with tokens), or a grant's row in PrestigeGiveConfig
  FIELDS(type)
};
struct GrantAnswer {
  int rs = 0, type = 0;
  FIELDS(rs, type)
};
struct State {
  int state = 0;  // the server doesn't read it
  FIELDS(state)
};

int soldiersAt(int commandLevel) {
  return ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", commandLevel}}).num("command");
}

}  // namespace

PromotionProxy::PromotionProxy() {
  onGranted<LEVEL_UP>([this] { tell(Promotion::LEVEL); });
  onGranted<RAISE_MILITARY_RANK>([this] { tell(Promotion::MILITARY_RANK); });
  onGranted<BUY_PROSPERITY>([this] { tell(Promotion::PROSPERITY); });
  // The role's new level may come before this answer or after it, so the gain is counted from the level at the request.
  onGranted<RAISE_COMMAND>([this](const ResultAnswer&, int levelBefore) {
    tell(Promotion::COMMAND, soldiersAt(levelBefore + 1) - soldiersAt(levelBefore));
  });
  onGranted<TAKE_PRESTIGE>([this](const GrantAnswer& answer) {
    constexpr int taken = 1;
    proxy<RoleProxy>().setPrestigeState(taken);
    tell(Promotion::PRESTIGE, ConfigDataManager::find(ConfigData::PrestigeGiveConfig, answer.type).num("prestige"));
  });
}

void PromotionProxy::tell(Promotion::Kind kind, int gain) {
  MsgCenter::sendNotification(AppEvent::PROXY_PROMOTED, {kind, gain});
}

bool PromotionProxy::raiseCommand(bool withGold) {
  int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_commandLevel);
  return requestWithContext<RAISE_COMMAND>(level, Kind{withGold});
}

bool PromotionProxy::takePrestige(int grant) { return requestFree<TAKE_PRESTIGE>(Kind{grant}); }
void PromotionProxy::askPrestigeState() const { query<ASK_PRESTIGE_STATE>(State{}); }

int64_t PromotionProxy::priceOfProsperity(int64_t boom, int64_t cap) {
  constexpr int64_t perGold = 50;  // points of prosperity
  auto price = [boom](int64_t upTo) { return std::max<int64_t>(0, upTo - boom + perGold - 1) / perGold; };
  auto state = RoleProxy::calcBoomState(boom, cap);
  return state.isLow ? 2 * price(state.threshold) : price(cap);
}
