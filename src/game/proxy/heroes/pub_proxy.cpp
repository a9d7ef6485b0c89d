#include "game/proxy/heroes/pub_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/winnings.h"
#include "game/words.h"

namespace {

// What the server is asked.
enum Command {
  ASK_BANQUET = 450000,
  ASK_FEAST = 450001,
  BUY_BANQUET_TOKEN = 450002,
  BUY_FEAST_TOKEN = 450003,
  DRAW_AT_BANQUET = 450004,
  DRAW_NINE_AT_BANQUET = 450005,
  DRAW_AT_FEAST = 450006,
  DRAW_NINE_AT_FEAST = 450007,
  EXCHANGE = 450008,
  ASK_BANQUET_HISTORY = 450009,
  ASK_FEAST_HISTORY = 450010,
  ASK_SHOP = 450011,
};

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
    if (answer.rs >= 0) take(answer.banquetInfo);
  });
  onMessage<ASK_FEAST>([this](const FeastAnswer& answer) {
    if (answer.rs >= 0) take(answer.feastInfo);
  });

  auto bought = [](Pub pub) {
    return [pub](const ResultAnswer& answer) {
      MsgCenter::sendNotification(AppEvent::PROXY_PUB_BUYITEM, PubBought{pub, answer.rs});
    };
  };
  onMessage<BUY_BANQUET_TOKEN>(bought(Pub::BANQUET));
  onMessage<BUY_FEAST_TOKEN>(bought(Pub::FEAST));

  auto opened = [this](Pub pub, bool isNine, int rs, const auto& info, const auto& reward) {
    PubOpened result{pub, isNine, rs};
    result.isDoubled = isNine && pub == Pub::FEAST && doubleTime_ == 1;  // as it was before this draw
    if (rs >= 0) take(info);
    if (rs >= 0) result.rewards = listOf(reward);
    showWinnings(AppEvent::PROXY_PUB_OPEN, result, result.rewards);
  };
  constexpr bool single = false, nine = true;
  using One = RewardItem;
  using Nine = std::vector<RewardItem>;
  onMessage<DRAW_AT_BANQUET>([opened](const BanquetDraw<Banquet, One>& answer) {
    opened(Pub::BANQUET, single, answer.rs, answer.banquetInfo, answer.reward);
  });
  onMessage<DRAW_NINE_AT_BANQUET>([opened](const BanquetDraw<Banquet, Nine>& answer) {
    opened(Pub::BANQUET, nine, answer.rs, answer.banquetInfo, answer.reward);
  });
  onMessage<DRAW_AT_FEAST>([opened](const FeastDraw<Feast, One>& answer) {
    opened(Pub::FEAST, single, answer.rs, answer.feastInfo, answer.reward);
  });
  onMessage<DRAW_NINE_AT_FEAST>([opened](const FeastDraw<Feast, Nine>& answer) {
    opened(Pub::FEAST, nine, answer.rs, answer.feastInfo, answer.reward);
  });

  auto shop = [this](const ShopAnswer& answer) {
    if (answer.rs < 0) return;
    auto& today = exchanges_.emplace();
    for (const DrinkOrderInfo& offer : answer.drinkOrderTimeInfo) today[offer.typeId] = offer.changeTime;
    MsgCenter::sendNotification(AppEvent::PROXY_PUB_SHOP_UPDATE);
  };
  onMessage<EXCHANGE>(shop);
  onMessage<ASK_SHOP>(shop);

  auto heard = [this](Pub pub, int rs, const std::vector<PubNotice>& notices) {
    if (rs < 0) return;
    of(pub).history = notices;
    MsgCenter::sendNotification(AppEvent::PROXY_PUB_HISTORY_UPDATE, pub);
  };
  onMessage<ASK_BANQUET_HISTORY>(
      [heard](const BanquetHistory& all) { heard(Pub::BANQUET, all.rs, all.banquetNotice); });
  onMessage<ASK_FEAST_HISTORY>([heard](const FeastHistory& all) { heard(Pub::FEAST, all.rs, all.feastNotice); });

  proxy<RedPointProxy>().addCounter(RedPointType::PUB, handler(this, &PubProxy::redPoint));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &PubProxy::onRole));
}

// A higher VIP level has more draws for gold, and the server doesn't say so by itself.
void PubProxy::onRole(const RoleInfoChange& change) {
  if (!change.has(PlayerPowerDefine::POWER_vipLevel)) return;
  for (Pub pub : {Pub::BANQUET, Pub::FEAST})
    if (of(pub).limit) askInfo(pub);
}

void PubProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto free = fromSnapshot<PubSnapshot>(snapshot).actorInfo.tanbaoFrees;
  free.resize(states_.size());
  for (size_t i = 0; i < free.size(); ++i) states_[i].free = free[i];
}

void PubProxy::afterInitSyncData(const Message&) {
  recount();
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
    of(pub).free = ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).num("freemax");
    of(pub).limit.reset();
  }
  recount();
  MsgCenter::sendNotification(AppEvent::PROXY_PUB_ALL_UPDATE);
}

int PubProxy::tokenOf(Pub pub) {
  const auto& costs = ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).cells<RewardItem>("consume");
  return costs.empty() ? 0 : costs[0].typeid_;
}

int PubProxy::getItemCount(Pub pub) { return proxy<ItemProxy>().getItemNumByType(tokenOf(pub)); }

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

bool PubProxy::buyItem(Pub pub) {
  return pub == Pub::BANQUET ? request<BUY_BANQUET_TOKEN>() : request<BUY_FEAST_TOKEN>();
}
bool PubProxy::drawOne(Pub pub) { return pub == Pub::BANQUET ? request<DRAW_AT_BANQUET>() : request<DRAW_AT_FEAST>(); }

bool PubProxy::drawNine(Pub pub) {
  return pub == Pub::BANQUET ? request<DRAW_NINE_AT_BANQUET>() : request<DRAW_NINE_AT_FEAST>();
}

bool PubProxy::exchange(int typeId) { return request<EXCHANGE>(ExchangeRequest{typeId}); }

void PubProxy::take(const Banquet& now) {
  State& banquet = of(Pub::BANQUET);
  banquet.free = now.banquetFreeTime;
  banquet.limit = now.banquetInfo;
  recount();
  MsgCenter::sendNotification(AppEvent::PROXY_PUB_INFO_UPDATE, Pub::BANQUET);
}

void PubProxy::take(const Feast& now) {
  State& feast = of(Pub::FEAST);
  feast.free = now.feastFreeTime;
  feast.limit = now.banquetInfo;
  doubleTime_ = now.doubleTime;
  recount();
  MsgCenter::sendNotification(AppEvent::PROXY_PUB_INFO_UPDATE, Pub::FEAST);
}

void PubProxy::recount() const { proxy<RedPointProxy>().check(RedPointType::PUB); }

int PubProxy::redPoint() const {
  const auto& role = proxy<RoleProxy>();
  if (!role.isOpen(FunctionId::TAVERN)) return 0;
  // Tokens for feasts may lie in the bag before the feast opens.
  int feastTokens = role.isOpen(FunctionId::FEAST) ? getItemCount(Pub::FEAST) : 0;
  return asCount(int64_t(of(Pub::BANQUET).free) + of(Pub::FEAST).free + getItemCount(Pub::BANQUET) + feastTokens);
}
