// Upgrades and what ends them early, build queues, automatic building.
#include <span>

#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/error_code_define.h"
#include "game/global_config.h"
#include "game/item_config.h"
#include "game/player_power_define.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "local_server/city.h"

namespace local {

namespace {

using Codes = ErrorCodeDefine;
using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

std::vector<RewardItem> upgradePrice(const City& city, const Site& building, int type) {
  int64_t percentToPay = city.attr(Power::POWER_buildLevelUpDiscount);  // 0: there is no discount
  std::vector<RewardItem> price;
  for (const auto& [id, amount] : BuildingConfig::level(type, building.level).cells<AttrCell>("need"))
    price.push_back({Kind::Resource, id, percentToPay > 0 ? (amount * percentToPay + 99) / 100 : amount});
  return price;
}

int freeQueues(const City& city) {
  int64_t queues = 0;
  for (int part : {Power::POWER_buildsize, Power::POWER_buildingOnce, Power::POWER_buildingBuff})
    queues += city.attr(part);
  const int64_t upgrades = std::ranges::count_if(city.sites, [](const Site& building) { return building.end != 0; });
  return int(queues - upgrades);
}

// Pays for a speed-up when `left` seconds are left: with gold, which doesn't pay for the last `free` seconds, or with
// one of the items, which is bought if the player has none. Returns the seconds saved, or a refusal below 0.
int64_t paySpeedUp(City& city, int useType, int64_t left, int64_t free, std::span<const int> items) {
  if (useType == SpeedUp::GOLD) return city.payGold(TimeUtils::getTimeCost(left - free)) ? left : Codes::M100004_3;

  size_t position = size_t(useType - SpeedUp::ITEMS);
  if (position >= items.size()) return Codes::M100004_5;
  const RewardItem item{Kind::Item, items[position], 1};
  if (!city.has({item})) {
    int64_t gold = ItemPrices::of(item);
    if (gold == 0) return Codes::M100004_5;
    if (!city.payGold(gold)) return Codes::M100004_7;
    city.add(item);
  }
  city.take({item});
  return std::min<int64_t>(left, itemEffect(item.typeid_) * 60);  // the effect is told in minutes
}

void giveBack(City& city, const std::vector<RewardItem>& price, int64_t times) {
  for (RewardItem part : price) {
    part.num *= times;
    if (part.power == Kind::Resource) part.num = part.num * BuildingDefine::CANCEL_LEVEL_RETURN / 100;
    city.add(part);
  }
}

}  // namespace

bool isOpen(const City& city, BuildingPos pos) {
  int residenceLevel = city.highestLevel(Types::COMMAND);
  if (BuildingConfig::isField(pos.buildingType)) {
    Row slot = ConfigDataManager::find(ConfigData::BuildBlankConfig, pos.index);
    return slot && residenceLevel >= slot.num("openlv");
  }

  enum { BY_ROLE_LEVEL = 1, NEVER, BY_COMMAND_LEVEL };
  Row place = ConfigDataManager::find(ConfigData::BuildOpenConfig, pos.index);
  int condition = place.num("opentype");
  const int64_t level = condition == BY_COMMAND_LEVEL ? residenceLevel : city.attr(Power::POWER_level);
  return place && condition != NEVER && level >= place.num("condition");
}

int whyNotUpgrade(const City& city, BuildingPos pos, PayType pay) {
  const auto [type, index] = pos;
  const Site* building = city.siteAt(pos);
  if (!building) return Codes::M100001_1;
  if (building->type != Types::EMPTY && building->type != type) return Codes::M100001_11;
  if (building->end != 0) return Codes::M100001_2;
  if (freeQueues(city) <= 0) return Codes::M100001_6;
  if (!isOpen(city, pos)) return Codes::M100001_9;

  if (BuildingConfig::isField(type)) {
    const auto& types = BuildingConfig::typesFor(index);
    if (std::ranges::find(types, type) == types.end()) return Codes::M100001_10;
  }

  if (!BuildingConfig::level(type, building->level + 1)) return Codes::M100001_3;
  Row row = BuildingConfig::level(type, building->level);
  for (const auto& [needed, level] : row.cells<BuildingLevelCell>("commandlv"))
    if (city.highestLevel(needed) < level) return Codes::M100001_5;

  if (pay != PayType::RESOURCE) return city.attr(Power::POWER_gold) < row.num("gold") ? Codes::M100001_8 : 0;
  return city.has(upgradePrice(city, *building, type)) ? 0 : Codes::M100001_4;
}

int upgrade(City& city, BuildingPos pos, PayType pay) {
  if (int refusal = whyNotUpgrade(city, pos, pay)) return refusal;

  Site& building = *city.siteAt(pos);
  Row row = BuildingConfig::level(pos.buildingType, building.level);
  if (pay == PayType::RESOURCE) {
    city.take(upgradePrice(city, building, pos.buildingType));
  } else {
    city.payGold(row.num("gold"));
  }

  building.type = pos.buildingType;
  auto speed = double(city.attr(Power::NOR_POWER_buildspeedrate));
  building.end = now() + TimeUtils::getTimeBySpeedRate(row.num("time"), speed);
  return 0;
}

int demolish(City& city, BuildingPos pos) {
  Site* building = city.findBuilding(pos);
  if (!building) return Codes::M100005_1;
  const bool isFixed = building->type == Types::EMPTY || building->type == Types::MINT;
  if (!BuildingConfig::isField(building->type) || isFixed) return Codes::M100005_2;
  *building = {Types::EMPTY, building->index};
  return 0;
}

int cancel(City& city, BuildingPos pos, int order) {
  Site* building = city.findBuilding(pos);
  if (!building) return Codes::M100003_1;
  if (order == UPGRADE) {
    if (building->end == 0) return Codes::M100003_2;
    building->end = 0;  // a new building stays on its field, at level 0
    // Resources come back even if gold was paid.
    giveBack(city, upgradePrice(city, *building, building->type), 1);
    return 0;
  }

  auto canceled = std::ranges::find(building->orders, order, &Order::number);
  if (canceled == building->orders.end()) return Codes::M100003_2;
  const int64_t times = building->type == Types::SCIENCE ? 1 : canceled->num;  // a science's `num` is its level
  giveBack(city, orderPrice(city, building->type, canceled->product), times);

  if (canceled == building->orders.begin()) building->orderBegin = now();
  building->orders.erase(canceled);
  return 0;
}

int speedUp(City& city, BuildingPos pos, int order, int useType) {
  Site* building = city.findBuilding(pos);
  if (!building) return Codes::M100004_1;
  if (order == UPGRADE) {
    if (building->end == 0) return Codes::M100004_2;
    const int64_t left = building->end - now();
    const int free = VipProxy::getVipNum("freetimes", int(city.attr(Power::POWER_vipLevel)));
    int64_t saved = paySpeedUp(city, useType, left, free, BuildingConfig::upgradeSpeedItems);
    if (saved < 0) return int(saved);
    building->end -= saved;
  } else {
    auto found = std::ranges::find(building->orders, order, &Order::number);
    if (found == building->orders.end()) return Codes::M100004_8;
    auto position = size_t(found - building->orders.begin());
    const int64_t left = building->endOf(position) - now();
    int64_t saved = paySpeedUp(city, useType, left, 0, BuildingConfig::productSpeedItems(building->type));
    if (saved < 0) return int(saved);
    int64_t passed = position == 0 ? now() - building->orderBegin : 0;
    found->duration = std::max(passed, found->duration - saved);
  }

  city.settle();
  return 0;
}

// ---- build queues

int64_t queuePrice(const City& city) { return BuildingDefine::queuePrice(int(city.attr(Power::POWER_buildsize))); }

int64_t offerQueue(const City& city) {
  using Offer = BuildingProxy::QueueOffer;
  const auto [state, price] =
      BuildingProxy::queueOfferFor(int(city.attr(Power::POWER_buildsize)), int(city.attr(Power::POWER_vipLevel)));
  if (state != Offer::PRICE) return state == Offer::ALL_OWNED ? ALL_OWNED : NEEDS_VIP;
  return city.attr(Power::POWER_gold) < price ? GOLD_IS_SHORT : price;
}

int buyQueue(City& city) {
  int64_t offer = offerQueue(city);
  if (offer <= GOLD_IS_SHORT) return int(offer);
  city.payGold(offer);
  city.add({Kind::Resource, Power::POWER_buildsize, 1});
  if (city.autoBuild.secondsLeft > 0) switchAutoBuild(city, true);  // the game switches it on with each new queue
  return 0;
}

// ---- automatic building

std::vector<BuildingPos> automaticUpgrades(const City& city) {
  struct Upgrade {
    int level, seconds;
    BuildingPos pos;
  };
  std::vector<Upgrade> ready;
  if (freeQueues(city) <= 0) return {};
  for (const Site& building : city.sites) {
    const bool isIdle = building.level > 0 && building.end == 0;
    if (!isIdle || whyNotUpgrade(city, building.pos(), PayType::RESOURCE) != 0) continue;
    int seconds = BuildingConfig::level(building.type, building.level).num("time");
    ready.push_back({building.level, seconds, building.pos()});
  }
  std::ranges::stable_sort(ready, {}, [](const Upgrade& upgrade) { return std::pair(upgrade.level, upgrade.seconds); });

  std::vector<BuildingPos> places;
  for (const Upgrade& upgrade : ready) places.push_back(upgrade.pos);
  return places;
}

std::vector<BuildingPos> upgradeByItself(City& city) {
  std::vector<BuildingPos> begun;
  for (BuildingPos pos : automaticUpgrades(city)) {
    int rs = upgrade(city, pos, PayType::RESOURCE);
    if (rs == Codes::M100001_6) break;  // no free queue
    if (rs == 0) begun.push_back(pos);
  }
  return begun;
}

int buyAutoBuild(City& city) {
  if (!city.payGold(GlobalConfig::autoBuildPrice)) return Codes::M100011_1;
  int64_t from = std::max(city.autoBuild.end, now());
  city.autoBuild.end = from + city.autoBuild.secondsLeft + GlobalConfig::autoBuildTime * 3600;
  city.autoBuild.secondsLeft = 0;
  return 0;
}

int switchAutoBuild(City& city, bool on) {
  if (city.isAutoBuildOn() == on) return 0;
  if (on && city.autoBuild.secondsLeft == 0) return Codes::M100012_1;
  if (on) {
    city.autoBuild.end = now() + city.autoBuild.secondsLeft;
    city.autoBuild.secondsLeft = 0;
  } else {
    city.autoBuild.secondsLeft = city.autoBuild.end - now();
    city.autoBuild.end = now();
  }
  return 0;
}

}  // namespace local
