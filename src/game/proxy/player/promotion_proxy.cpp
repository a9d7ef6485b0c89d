#include "game/proxy/player/promotion_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

namespace {

struct Kind {
  int type = 0;  // of the payment: 1 gold, 0 tokens; or of the grant: its row in PrestigeGiveConfig
  FIELDS(type)
};
struct GrantAnswer {
  int rs = 0, type = 0;
  FIELDS(rs, type)
};
struct State {
  int state = 0;  // always 0: the request has nothing to say
  FIELDS(state)
};

int soldiersAt(int commandLevel) {
  return ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", commandLevel}}).num("command");
}

}  // namespace

PromotionProxy::PromotionProxy() {
  onGranted<20808>([this] { tell(Promotion::LEVEL); });
  onGranted<20001>([this] { tell(Promotion::MILITARY_RANK); });
  onGranted<20003>([this] { tell(Promotion::PROSPERITY); });
  // The new level may be known before the answer comes, or after it.
  onGranted<20004>(
      [this](const ResultAnswer&, int from) { tell(Promotion::COMMAND, soldiersAt(from + 1) - soldiersAt(from)); });
  onGranted<20005>([this](const GrantAnswer& answer) {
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
  return askAbout<20004>(level, Kind{withGold});
}

bool PromotionProxy::takePrestige(int grant) { return askGift<20005>(Kind{grant}); }
void PromotionProxy::askPrestigeState() const { look<20010>(State{}); }

int64_t PromotionProxy::priceOfProsperity(int64_t boom, int64_t cap) {
  constexpr int64_t perGold = 50;
  auto price = [boom](int64_t upTo) { return std::max<int64_t>(0, upTo - boom + perGold - 1) / perGold; };
  auto state = RoleProxy::calcBoomState(boom, cap);
  return state.isLow ? 2 * price(state.threshold) : price(cap);
}
