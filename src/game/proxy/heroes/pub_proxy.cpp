#include "game/proxy/heroes/pub_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/winnings.h"
#include "game/words.h"

namespace {

struct PubSnapshot {
  struct Actor {
    std::vector<int> tanbaoFrees;
    FIELDS(tanbaoFrees)
  };
  Actor actorInfo;
  FIELDS(actorInfo)
};

// One draw is answered with one reward, nine draws with a list.
template <class Info, class Reward>
struct BanquetDraw {
  int rs = 0;
  Info banquetInfo;
  Reward reward;
  FIELDS(rs, banquetInfo, reward)
};
template <class Info, class Reward>
struct FeastDraw {
  int rs = 0;
  Info feastInfo;
  Reward reward;
  FIELDS(rs, feastInfo, reward)
};
struct BanquetHistory {
  int rs = 0;
  std::vector<PubNotice> banquetNotice;
  FIELDS(rs, banquetNotice)
};
struct FeastHistory {
  int rs = 0;
  std::vector<PubNotice> feastNotice;
  FIELDS(rs, feastNotice)
};
struct DrinkOrderInfo {
  int typeId = 0, changeTime = 0;
  FIELDS(typeId, changeTime)
};
struct ShopAnswer {
  int rs = 0;
  std::vector<DrinkOrderInfo> drinkOrderTimeInfo;
  FIELDS(rs, drinkOrderTimeInfo)
};
struct ExchangeRequest {
  int typeId = 0;
  FIELDS(typeId)
};

std::vector<RewardItem> listOf(const RewardItem& reward) { return {reward}; }
std::vector<RewardItem> listOf(const std::vector<RewardItem>& rewards) { return rewards; }

}  // namespace

// In the tavern's answers, any `rs` from 0 up means granted.
PubProxy::PubProxy() {
  onMessage<ASK_BANQUET>([this](const BanquetAnswer& answer) {
    if (answer.rs >= 0) updateState(answer.banquetInfo);
  });
  onMessage<ASK_FEAST>([this](const FeastAnswer& answer) {
    if (answer.rs >= 0) updateState(answer.feastInfo);
  });

  auto onBought = [](Pub pub) {
    return [pub](const ResultAnswer& answer) {
      MsgCenter::sendNotification(AppEvent::PROXY_PUB_BUYITEM, PubBought{pub, answer.rs});
    };
  };
  onMessage<BUY_BANQUET_TOKEN>(onBought(Pub::BANQUET));
  onMessage<BUY_FEAST_TOKEN>(onBought(Pub::FEAST));

  auto onDrawn = [this](Pub pub, bool isNine, int rs, const auto& state, const auto& reward) {
    PubOpened result{pub, isNine, rs};
    result.isDoubled = isNine && pub == Pub::FEAST && doubleTime_ == 1;  // as it was before this draw
    if (rs >= 0) {
      updateState(state);
      result.rewards = listOf(reward);
    }
    showWinnings(AppEvent::PROXY_PUB_OPEN, result, result.rewards);
  };
  constexpr bool single = false, nine = true;
  using One = RewardItem;
  using Nine = std::vector<RewardItem>;
  onMessage<DRAW_AT_BANQUET>([onDrawn](const BanquetDraw<Banquet, One>& answer) {
    onDrawn(Pub::BANQUET, single, answer.rs, answer.banquetInfo, answer.reward);
  });
  onMessage<DRAW_NINE_AT_BANQUET>([onDrawn](const BanquetDraw<Banquet, Nine>& answer) {
    onDrawn(Pub::BANQUET, nine, answer.rs, answer.banquetInfo, answer.reward);
  });
  onMessage<DRAW_AT_FEAST>([onDrawn](const FeastDraw<Feast, One>& answer) {
    onDrawn(Pub::FEAST, single, answer.rs, answer.feastInfo, answer.reward);
  });
  onMessage<DRAW_NINE_AT_FEAST>([onDrawn](const FeastDraw<Feast, Nine>& answer) {
    onDrawn(Pub::FEAST, nine, answer.rs, answer.feastInfo, answer.reward);
  });

  auto onExchanges = [this](const ShopAnswer& answer) {
    if (answer.rs < 0) return;
    auto& exchanges = exchanges_.emplace();
    for (const DrinkOrderInfo& offer : answer.drinkOrderTimeInfo) exchanges[offer.typeId] = offer.changeTime;
    MsgCenter::sendNotification(AppEvent::PROXY_PUB_SHOP_UPDATE);
  };
  onMessage<EXCHANGE>(onExchanges);
  onMessage<ASK_SHOP>(onExchanges);

  auto onHistory = [this](Pub pub, int rs, const std::vector<PubNotice>& notices) {
    if (rs < 0) return;
    stateOf(pub).history = notices;
    MsgCenter::sendNotification(AppEvent::PROXY_PUB_HISTORY_UPDATE, pub);
  };
  onMessage<ASK_BANQUET_HISTORY>(
      [onHistory](const BanquetHistory& answer) { onHistory(Pub::BANQUET, answer.rs, answer.banquetNotice); });
  onMessage<ASK_FEAST_HISTORY>(
      [onHistory](const FeastHistory& answer) { onHistory(Pub::FEAST, answer.rs, answer.feastNotice); });

  proxy<RedPointProxy>().addCounter(RedPointType::PUB, handler(this, &PubProxy::countDraws));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &PubProxy::onRoleChanged));
}

// A higher VIP level has more draws for gold, and the server doesn't say so by itself.
void PubProxy::onRoleChanged(const RoleInfoChange& change) {
  if (!change.has(PlayerPowerDefine::POWER_vipLevel)) return;
  for (Pub pub : {Pub::BANQUET, Pub::FEAST})
    if (stateOf(pub).limit) askInfo(pub);
}

void PubProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto freeDraws = fromSnapshot<PubSnapshot>(snapshot).actorInfo.tanbaoFrees;
  freeDraws.resize(states_.size());
  for (size_t i = 0; i < freeDraws.size(); ++i) states_[i].free = freeDraws[i];
}

void PubProxy::afterInitSyncData(const Message&) {
  updateRedPoint();
  MsgCenter::sendNotification(AppEvent::PROXY_PUB_ALL_UPDATE);
}

void PubProxy::resetAttr() {
  states_ = {};
  doubleTime_ = 0;
  exchanges_.reset();
}

void PubProxy::resetCountSyncData() {
  exchanges_.reset();
  for (Pub pub : {Pub::BANQUET, Pub::FEAST}) {
    stateOf(pub).free = ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).num("freemax");
    stateOf(pub).limit.reset();
  }
  updateRedPoint();
  MsgCenter::sendNotification(AppEvent::PROXY_PUB_ALL_UPDATE);
}

int PubProxy::tokenOf(Pub pub) {
  return firstOf(ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).cells<RewardItem>("consume")).typeid_;
}

int PubProxy::getTokenCount(Pub pub) { return proxy<ItemProxy>().getItemNumByType(tokenOf(pub)); }

bool PubProxy::isFeastOpenOrSay() {
  if (proxy<RoleProxy>().isOpen(FunctionId::FEAST)) return true;
  Row feast = rowOf(FunctionId::FEAST);
  say(Words::opensAtLevel, feast.num("need"), feast.text("name"));
  return false;
}

void PubProxy::askInfo(Pub pub) const {
  if (pub == Pub::BANQUET) {
    query<ASK_BANQUET>();
  } else {
    query<ASK_FEAST>();
  }
}

void PubProxy::askHistory(Pub pub) const {
  if (pub == Pub::BANQUET) {
    query<ASK_BANQUET_HISTORY>();
  } else {
    query<ASK_FEAST_HISTORY>();
  }
}

void PubProxy::askShop() const { query<ASK_SHOP>(); }

void PubProxy::onRefused() {
  for (Pub pub : {Pub::BANQUET, Pub::FEAST}) askInfo(pub);
  askShop();
}

bool PubProxy::buyToken(Pub pub) {
  return pub == Pub::BANQUET ? request<BUY_BANQUET_TOKEN>() : request<BUY_FEAST_TOKEN>();
}

bool PubProxy::drawOne(Pub pub) { return pub == Pub::BANQUET ? request<DRAW_AT_BANQUET>() : request<DRAW_AT_FEAST>(); }

bool PubProxy::drawNine(Pub pub) {
  return pub == Pub::BANQUET ? request<DRAW_NINE_AT_BANQUET>() : request<DRAW_NINE_AT_FEAST>();
}

bool PubProxy::exchange(int typeId) { return request<EXCHANGE>(ExchangeRequest{typeId}); }

void PubProxy::updateState(const Banquet& banquet) {
  State& state = stateOf(Pub::BANQUET);
  state.free = banquet.banquetFreeTime;
  state.limit = banquet.banquetInfo;
  updateRedPoint();
  MsgCenter::sendNotification(AppEvent::PROXY_PUB_INFO_UPDATE, Pub::BANQUET);
}

void PubProxy::updateState(const Feast& feast) {
  State& state = stateOf(Pub::FEAST);
  state.free = feast.feastFreeTime;
  state.limit = feast.banquetInfo;
  doubleTime_ = feast.doubleTime;
  updateRedPoint();
  MsgCenter::sendNotification(AppEvent::PROXY_PUB_INFO_UPDATE, Pub::FEAST);
}

void PubProxy::updateRedPoint() const { proxy<RedPointProxy>().recount(RedPointType::PUB); }

int PubProxy::countDraws() const {
  const auto& role = proxy<RoleProxy>();
  if (!role.isOpen(FunctionId::TAVERN)) return 0;
  // Tokens for feasts may lie in the bag before the feast opens.
  int feastTokens = role.isOpen(FunctionId::FEAST) ? getTokenCount(Pub::FEAST) : 0;
  int64_t freeDraws = int64_t(stateOf(Pub::BANQUET).free) + stateOf(Pub::FEAST).free;
  return asCount(freeDraws + getTokenCount(Pub::BANQUET) + feastTokens);
}
