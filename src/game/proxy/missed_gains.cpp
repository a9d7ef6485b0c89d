#include "game/proxy/missed_gains.h"

#include "framework/value.h"
#include "game/building_config.h"
#include "game/game_ui.h"
#include "game/local_db_manager.h"
#include "game/product_price.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/reward_manager.h"
#include "platform/core/clock.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

constexpr auto kHoldingsKey = "heldBeforeLostAnswer", kUnseenKey = "wonUnseen";
constexpr int64_t kLongestAbsence = 86400;  // s; after a longer one, the player may have gained things in other ways

struct Holdings {  // as they are stored
  int64_t time = 0, gold = 0;
  int64_t vipExp = INT64_MAX;  // earlier clients haven't stored it
  bool isForPayment = false;
  std::vector<RewardItem> things;
  FIELDS(time, gold, vipExp, isForPayment, things)
};
struct UnseenPrizes {  // as they are stored
  int64_t time = 0;
  std::vector<RewardItem> things;
  FIELDS(time, things)
};

template <class Record>
std::optional<Record> readRecord(const char* key) {
  auto stored = LocalDBManager::getValueForKey(key);
  return stored ? std::optional(jsonDecode(*stored).as<Record>()) : std::nullopt;
}

template <class Record>
std::optional<Record> takeRecord(const char* key) {
  auto record = readRecord<Record>(key);
  if (record) LocalDBManager::setValueForKey(key, "");  // removes the record
  return record;
}

template <class Record>
void forgetRecordSince(int64_t time, const char* key) {
  auto record = readRecord<Record>(key);
  if (record && record->time >= time) LocalDBManager::setValueForKey(key, "");
}

int64_t roleAttribute(int id) { return proxy<RoleProxy>().getRoleAttrValue(id); }

struct Things {
  std::map<std::pair<int, int>, int64_t> counts;  // by kind and type
  void add(int kind, int typeId, int64_t num) { counts[{kind, typeId}] += num; }
  std::vector<RewardItem> list() const {
    std::vector<RewardItem> all;
    for (const auto& [thing, num] : counts) all.push_back({thing.first, thing.second, num});
    return all;
  }
};

// Without resources, gold and soldiers: the player also gets these without having done anything, or gets them back.
Things currentHoldings() {
  Things all;
  for (auto [typeId, num] : proxy<ItemProxy>().getCounts()) all.add(Kind::Item, typeId, num);

  for (const auto& [id, hero] : proxy<HeroProxy>().getAllHeroData())
    all.add(Kind::Hero, hero.heroId, std::max(1, hero.num));
  for (auto [typeId, num] : proxy<HeroProxy>().getHeroPiece()) all.add(Kind::HeroFragment, typeId, num);

  for (const auto& [id, adviser] : proxy<ConsigliereProxy>().getAdvisers())
    all.add(Kind::Counsellor, adviser.typeId, 1);
  for (const auto& [id, equip] : proxy<EquipProxy>().getEquips()) all.add(Kind::General, equip.typeid_, 1);

  for (const auto& [id, part] : proxy<PartsProxy>().getParts()) all.add(Kind::Ordnance, part.typeid_, 1);
  for (const PieceInfo& piece : proxy<PartsProxy>().getPieceInfos())
    all.add(Kind::OrdnanceFragment, piece.typeid_, piece.num);

  const auto& treasures = proxy<HeroTreasureProxy>();
  for (const TreasureInfo& treasure : treasures.getAllTreasureInfosList())
    all.add(Kind::HeroTreasure, treasure.typeid_, 1);
  for (const PieceInfo& piece : treasures.getAllTreasurePieceInfosList())
    all.add(Kind::HeroTreasureFragment, piece.typeid_, piece.num);
  return all;
}

// Adds what the workshop's orders will make, and what they give back if they are cancelled: the player expects either.
void addOrdered(Things& all) {
  constexpr int workshops = BuildingTypeConfig::MAKE;
  for (const Building& workshop : proxy<BuildingProxy>().getOneTypeBuildingInfo(workshops)) {
    for (const ProductionInfo& order : workshop->productionInfos) {
      all.add(Kind::Item, order.typeid_, order.num);
      Row product = BuildingConfig::products(workshops).find(order.typeid_);
      for (const RewardItem& part : multiplied(productPrice(workshops, product), order.num))
        all.add(part.power, part.typeid_, part.num);
    }
  }
}

std::vector<RewardItem> gainedSince(const Holdings& before) {
  std::vector<RewardItem> gains;
  const bool hasPaid = roleAttribute(Power::POWER_vipExp) > before.vipExp;  // only payments bring VIP experience
  if (before.isForPayment && !hasPaid) return gains;

  Things thingsBefore;
  for (const RewardItem& thing : before.things) thingsBefore.add(thing.power, thing.typeid_, thing.num);
  for (RewardItem thing : currentHoldings().list()) {
    thing.num -= thingsBefore.counts[{thing.power, thing.typeid_}];
    if (thing.num <= 0) continue;
    if (HeroProxy::isHero(thing)) {
      proxy<HeroProxy>().noteMissed(thing.typeid_);
    } else if (RewardManager::isShown(thing)) {
      gains.push_back(thing);
    }
  }

  const int64_t gold = roleAttribute(Power::POWER_gold) - before.gold;
  if (gold > 0 && hasPaid) gains.push_back({Kind::Resource, Power::POWER_gold, gold});
  return gains;
}

// The first record stays until showMissedGains(), even if the link is lost again. Only a record for a payment gives way
// to one for another reason.
void storeHoldings(bool isForPayment) {
  constexpr size_t mostKinds = 10'000;  // no player has more: what a faulty server sends isn't stored
  const auto earlier = readRecord<Holdings>(kHoldingsKey);
  const bool staysAsItIs = earlier && (isForPayment || !earlier->isForPayment);
  if (!proxy<RoleProxy>().isInitInfo() || staysAsItIs) return;

  Things all = currentHoldings();
  addOrdered(all);
  const Holdings holdings{.time = Clock::now(),
                          .gold = roleAttribute(Power::POWER_gold),
                          .vipExp = roleAttribute(Power::POWER_vipExp),
                          .isForPayment = isForPayment,
                          .things = all.list()};
  if (all.counts.size() <= mostKinds) LocalDBManager::setValueForKey(kHoldingsKey, jsonEncode(Value::of(holdings)));
}

}  // namespace

void rememberHoldings() { storeHoldings(false); }
void rememberHoldingsForPayment() { storeHoldings(true); }
void forgetHoldingsSince(int64_t time) { forgetRecordSince<Holdings>(time, kHoldingsKey); }

void rememberUnseenPrizes(const std::vector<RewardItem>& won) {
  auto unseen = readRecord<UnseenPrizes>(kUnseenKey).value_or(UnseenPrizes{Clock::now(), {}});
  // HeroProxy itself remembers the heroes whom it hasn't shown yet.
  std::ranges::remove_copy_if(won, std::back_inserter(unseen.things), &HeroProxy::isHero);
  if (!unseen.things.empty()) LocalDBManager::setValueForKey(kUnseenKey, jsonEncode(Value::of(unseen)));
}

void forgetUnseenPrizesSince(int64_t time) { forgetRecordSince<UnseenPrizes>(time, kUnseenKey); }

void showMissedGains() {
  std::vector<RewardItem> gains = takeRecord<UnseenPrizes>(kUnseenKey).value_or(UnseenPrizes{}).things;
  const auto before = takeRecord<Holdings>(kHoldingsKey);
  if (before && Clock::now() - before->time <= kLongestAbsence)
    std::ranges::copy(gainedSince(*before), std::back_inserter(gains));
  if (!gains.empty()) GameUi::current().playAnimation({GainAnimation::GetPropAnimation, gains});
  proxy<HeroProxy>().showNewcomers();
}
