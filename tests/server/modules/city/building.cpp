// The buildings: built and upgraded, sped up, cancelled, pulled down; build queues and automatic building.
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/global_config.h"
#include "game/item_config.h"
#include "game/proxy/city/building_proxy.h"
#include "platform/core/clock.h"
#include "server/activities.h"
#include "server/modules/city/production.h"
#include "server/world.h"

namespace {

using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;
using PayType = BuildingProxy::PayType;
using enum BuildingProxy::Command;

// Why an upgrade is refused. The texts stand in ErrorCodeConfig, under the command and the number.
enum Refusal {
  NO_PLACE = -1,
  RUNNING = -2,
  HIGHEST = -3,
  SHORT = -4,
  TOO_LOW = -5,
  NO_QUEUE = -6,
  NO_GOLD = -8,
  CLOSED = -9,
  WRONG_PLACE = -10,
  TAKEN = -11
};

// Why this type of building can't be built in the place yet; 0: it can.
int whyClosed(const Player& player, int type, int index) {
  int command = player.highestLevel(Types::COMMAND);
  if (BuildingConfig::isField(type)) {
    Row slot = ConfigDataManager::find(ConfigData::BuildBlankConfig, index);
    if (!slot || slot.num("openlv") > command) return CLOSED;
    const auto& types = BuildingConfig::typesFor(index);
    return std::ranges::find(types, type) == types.end() ? WRONG_PLACE : 0;
  }

  Row place = BuildingConfig::place({type, index});
  if (!place) return WRONG_PLACE;
  enum { BY_ROLE_LEVEL = 1, NEVER, BY_COMMAND_LEVEL };
  const int by = place.num("opentype");
  int64_t level = by == BY_COMMAND_LEVEL ? command : player.attr(Power::POWER_level);
  return by == NEVER || level < place.num("condition") ? CLOSED : 0;
}

std::vector<RewardItem> priceOf(const Player& player, Row level) {
  std::vector<RewardItem> price = resources(level.cells<AttrCell>("need"));
  if (int64_t percent = player.attr(Power::POWER_buildLevelUpDiscount))
    for (RewardItem& part : price) part.num = (part.num * percent + 99) / 100;
  return price;
}

// Begins an upgrade, or builds on an empty field. Returns 0 or a refusal.
int upgrade(Player& player, int type, int index, PayType payment, int64_t now) {
  CityBuilding* building = player.find(type, index);
  if (!building && BuildingConfig::isField(type)) building = player.field(index);
  if (!building && BuildingConfig::place({type, index}))
    building = &player.buildings.emplace_back(CityBuilding{type, index});
  if (!building) return NO_PLACE;

  if (building->type != Types::EMPTY && building->type != type) return TAKEN;
  if (building->end != 0) return RUNNING;
  if (player.runningUpgrades() >= player.buildQueues()) return NO_QUEUE;
  if (int why = whyClosed(player, type, index)) return why;

  Row row = BuildingConfig::level(type, building->level);
  if (!BuildingConfig::level(type, building->level + 1)) return HIGHEST;
  for (const auto& [needed, level] : row.cells<BuildingLevelCell>("commandlv"))
    if (player.highestLevel(needed) < level) return TOO_LOW;

  if (payment == PayType::RESOURCE) {
    if (!player.pay(priceOf(player, row))) return SHORT;
  } else if (!player.payGold(row.num("gold"))) {
    return NO_GOLD;
  }

  building->type = type;
  building->end = now + upgradeTime(player, type, building->level);
  return 0;
}

// Builds as the player's client does: the quickest upgrades of those that can be paid, in every free queue.
void buildByItself(Player& player, int64_t now) {
  if (!player.autoBuild.on || player.autoBuild.left(now) == 0) return;

  std::vector<std::tuple<int, int, int>> byTime;
  for (const CityBuilding& building : player.buildings) {
    if (building.type > 0 && building.level > 0 && building.end == 0)
      byTime.emplace_back(upgradeTime(player, building.type, building.level), building.type, building.index);
  }

  std::ranges::sort(byTime);
  for (auto [time, type, index] : byTime)
    if (player.runningUpgrades() < player.buildQueues()) upgrade(player, type, index, PayType::RESOURCE, now);
}

constexpr int kNothingRuns = -1;  // refuses whatever needs a running upgrade

// Ends an upgrade if its time is over.
Json confirm(Player& player, int type, int index) {
  constexpr int unfinished = -3;
  Json answer{{"rs", kNothingRuns}, {"buildingType", type}, {"index", index}, {"levelTime", 0}};
  CityBuilding* building = player.find(type, index);
  if (!building || building->end == 0) return answer;

  const int64_t left = std::max<int64_t>(building->end - Clock::now(), 0);
  answer["rs"] = left > 0 ? unfinished : 0;
  answer["levelTime"] = left;
  if (left == 0) player.levelUp(*building);
  return answer;
}

int buyQueue(Player& player) {
  constexpr int needsVip = -1, noGold = -2;
  int owned = int(player.attr(Power::POWER_buildsize));
  if (player.vip().num("bulidqueue") <= owned) return needsVip;

  if (!player.payGold(BuildingDefine::queuePrice(owned))) return noGold;
  player.add(Power::POWER_buildsize, 1);
  return 0;
}

}  // namespace

int upgradeTime(const Player& player, int type, int level) {
  auto speed = double(player.attr(Power::NOR_POWER_buildspeedrate));
  return int(TimeUtils::getTimeBySpeedRate(BuildingConfig::level(type, level).num("time"), speed));
}

int speedUp(Player& player, int64_t& end, const Json& request, std::span<const int> items, int64_t freeSeconds) {
  constexpr int noItems = -2, noGold = -3;
  int useType = request["useType"];
  int num = std::max<int>(1, request["useNum"]);

  if (useType == SpeedUp::GOLD) {
    if (!player.payGold(TimeUtils::getTimeCost(end - Clock::now() - freeSeconds))) return noGold;
    end = Clock::now();
    return 0;
  }

  size_t chosen = size_t(useType - SpeedUp::ITEMS);
  if (chosen >= items.size() || !player.pay({{GamePowerConfig::Item, items[chosen], 1}}, num)) return noItems;
  const int64_t minutes = int64_t(itemEffect(items[chosen])) * num;
  end = std::max(Clock::now(), end - minutes * 60);
  return 0;
}

void addBuildingRules(World& world) {
  Player& player = world.player;
  world.whileAway.push_back([&world, &player] {
    for (CityBuilding& building : player.buildings)
      if (building.end != 0 && building.end <= world.now()) player.levelUp(building);
    buildByItself(player, world.now());
  });

  world.on(UPGRADE, [&player](const Json& request) {
    Json answer = Json::object();
    for (const Json& place : request["buildingShortInfos"]) {
      int type = place["buildingType"], index = place["index"];
      int rs = upgrade(player, type, index, request["type"], Clock::now());
      answer["buildingShortInfos"].push_back({{"buildingType", type}, {"index", index}, {"rs", rs}});
    }
    return answer;
  });
  world.on(CONFIRM_UPGRADES, [&player](const Json& request) {
    Json answer = Json::object();
    for (const Json& place : request["buildingShortInfos"])
      answer["buildingShortInfos"].push_back(confirm(player, place["buildingType"], place["index"]));
    return answer;
  });
  world.on(CANCEL_UPGRADE, [&player](const Json& request) {
    Json answer{{"rs", kNothingRuns}, {"buildingType", request["buildingType"]}, {"index", request["index"]}};
    CityBuilding* building = player.find(request["buildingType"], request["index"]);
    if (!building || building->end == 0) return answer;

    building->end = 0;
    for (RewardItem part : priceOf(player, BuildingConfig::level(building->type, building->level))) {
      part.num = part.num * BuildingDefine::CANCEL_LEVEL_RETURN / 100;
      player.book({part});
    }

    // The mint leaves its field empty. On other fields the building stays, at level 0.
    if (building->type == Types::MINT && building->level == 0) building->type = Types::EMPTY;
    answer["rs"] = 0;
    return answer;
  });
  world.on(SPEED_UP_UPGRADE, [&player](const Json& request) {
    Json answer{{"rs", kNothingRuns}, {"buildingType", request["buildingType"]}, {"index", request["index"]}};
    CityBuilding* building = player.find(request["buildingType"], request["index"]);
    if (!building || building->end == 0) return answer;

    int free = player.vip().num("freetimes");
    answer["rs"] = speedUp(player, building->end, request, BuildingConfig::upgradeSpeedItems, free);
    answer["levelTime"] = building->end - Clock::now();
    if (answer["rs"] == 0 && answer["levelTime"] == 0) player.levelUp(*building);
    return answer;
  });
  world.on(DEMOLISH, [&player](const Json& request) {  // only buildings on fields
    constexpr int fixed = -1, upgrading = -2;
    Json answer{{"rs", fixed}, {"index", request["index"]}};
    CityBuilding* building = player.field(request["index"]);
    if (!building || building->type == Types::EMPTY || building->type == Types::MINT) return answer;

    answer["rs"] = building->end != 0 ? upgrading : 0;
    if (building->end == 0)
      *building = {.index = building->index, .levelBefore = std::max(building->level, building->levelBefore)};
    return answer;
  });

  auto tell = [&player](int rs) {
    return Json{
        {"rs", rs}, {"type", int(player.autoBuild.on)}, {"autoRemainTime", player.autoBuild.left(Clock::now())}};
  };
  world.on(BUY_BUILD_QUEUE, [&player, tell](const Json&) { return tell(buyQueue(player)); });
  world.on(BUY_AUTO_BUILD, [&player, tell](const Json&) {
    constexpr int noGold = -1, hour = 3600;
    constexpr bool isOn = true;
    if (!player.payGold(GlobalConfig::autoBuildPrice)) return tell(noGold);
    player.autoBuild.change(Clock::now(), isOn, GlobalConfig::autoBuildTime * hour);
    return tell(0);
  });
  world.on(SWITCH_AUTO_BUILD, [&player, tell](const Json& request) {
    player.autoBuild.change(Clock::now(), request["type"] == 1);
    return tell(0);
  });
  world.on(CONFIRM_AUTO_BUILD, [&player](const Json&) {
    constexpr int unfinished = -1;
    int64_t left = player.autoBuild.left(Clock::now());
    return Json{{"rs", left > 0 ? unfinished : 0}, {"autoRemainTime", left}};
  });

  world.on(ASK_FOR_RESOURCES, [&world, &player](const Json&) {
    world.activities->noteOnline();
    Json diffs;
    for (int id = Power::POWER_tael; id <= Power::POWER_food; ++id)
      diffs.push_back({{"typeid", id}, {"value", player.attr(id)}});
    return Json{{"rs", 0}, {"serverTime", Clock::now()}, {"diffs", diffs}};
  });
}
