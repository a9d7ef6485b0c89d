#include "server/modules/debug/commands.h"

#include <iomanip>
#include <sstream>

#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/reward_manager.h"
#include "platform/core/clock.h"
#include "server/activities.h"
#include "server/modules/social/mail.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
// The numbers behind a command, as in "add 401 4012 10": the kind of thing, its id and how many. What was left out is 0.
using Numbers = std::array<int64_t, 3>;

// Bounds what a command gives: large enough for every test, and small enough to be held and sent.
int64_t bounded(int kind, int64_t num) {
  constexpr int records[] = {Kind::General, Kind::Ordnance, Kind::Counsellor, Kind::Hero, Kind::HeroTreasure};
  const bool isRecord = std::ranges::find(records, kind) != std::end(records);
  return std::clamp<int64_t>(num, 0, isRecord ? 100 : 1'000'000'000);
}

bool setLevel(Player& player, int64_t level) {
  auto row = [](int64_t of) { return ConfigDataManager::find(ConfigData::CommanderConfig, int(of)); };
  const int64_t now = player.attr(Power::POWER_level);
  level = std::clamp<int64_t>(level, 1, ConfigDataManager::table(ConfigData::CommanderConfig).length());
  player.add(Power::POWER_command, row(level).num("command") - row(now).num("command"));
  player.add(Power::POWER_level, level - now);
  return true;
}

bool change(Player& player, const Numbers& what, int sign) {
  const int kind = int(what[0]);
  const int id = int(what[1]);
  constexpr int nothing = 408;  // a number between the kinds that stands for none
  if (kind < Kind::Item || kind > Kind::HeroFragment || kind == nothing) return false;
  if (kind != Kind::Resource && !RewardManager::getConfigByPowerAndID(kind, id).row) return false;

  const int64_t num = sign * bounded(kind, what[2]);
  if (kind == Kind::Resource && id == Power::POWER_level) return setLevel(player, player.attr(id) + num);
  if (kind == Kind::Resource && id == Power::POWER_vipLevel)  // else the next payment would restore the old level
    player.add(Power::POWER_vipExp, -player.attr(Power::POWER_vipExp));
  player.add({kind, id, num});
  return true;
}

bool add(World& world, const Numbers& what) {
  return change(world.player, {what[0], what[1], std::max<int64_t>(1, what[2])}, 1);
}

bool reduce(World& world, const Numbers& what) { return change(world.player, what, -1); }

bool charge(World& world, const Numbers& what) {
  constexpr int64_t goldForAYuan = 10;
  constexpr int64_t mostPaid = 1'000'000;
  const int64_t yuan = std::clamp<int64_t>(what[0] / goldForAYuan, 1, mostPaid);
  // This gift code stands for a payment.
  return world.ask(ActivityProxy::REDEEM_CODE, {{"cdkey", "pay" + std::to_string(yuan)}})["rs"] == 0;
}

template <int kind, const TableName& table>
bool addAll(World& world, const Numbers& what) {
  for (Row row : ConfigDataManager::table(table)) {
    if (kind != Kind::Hero || row.num("type") != HeroProxy::EXP_CARD)
      world.player.add({kind, row.num("ID"), bounded(kind, std::max<int64_t>(1, what[0]))});
  }
  return true;
}

bool clearBag(World& world, const Numbers&) {
  for (Row item : ConfigDataManager::table(ConfigData::ItemConfig)) {
    if (const int64_t num = world.player.held(Kind::Item, item.num("ID")))
      world.player.add({Kind::Item, item.num("ID"), -num});
  }
  return true;
}

bool addResources(World& world, const Numbers& what) {
  for (int id = Power::POWER_tael; id <= Power::POWER_food; ++id)
    world.player.add(id, bounded(Kind::Resource, what[0]));
  return true;
}

bool clearResources(World& world, const Numbers&) {
  for (int id = Power::POWER_tael; id <= Power::POWER_food; ++id) world.player.add(id, -world.player.attr(id));
  return true;
}

// Sets the level of a building, by its type and place. The client hears of it at its next login.
bool build(World& world, const Numbers& what) {
  CityBuilding* building = world.player.find(int(what[0]), int(what[1]));
  const int level = int(what[2]);
  if (!building || level < 1 || !BuildingConfig::level(building->type, level)) return false;
  // At least one levelUp() has to follow: it adds up anew what the city yields.
  building->level = std::min(building->level, level - 1);
  while (building->level < level) world.player.levelUp(*building);
  return true;
}

// What the operator does for all players, or with an activity that runs.
bool compensate(World& world, const Numbers& what) {
  mailPrizes(world, "补偿", "停服维护补偿", {{int(what[0]), int(what[1]), bounded(int(what[0]), what[2])}});
  return true;
}

bool changePrices(World& world, const Numbers& what) {
  world.activities->changePrices(int(std::clamp<int64_t>(what[0], 1, 1000)));
  return true;
}

bool changeRules(World& world, const Numbers& what) {
  world.activities->changeRules(int(what[0]), int(what[1]));
  return true;
}

bool changeTime(World& world, std::istream& words) {
  constexpr int64_t furthest = 31 * 86'400;  // all that happens until then happens at once
  std::tm date{};
  if (!(words >> std::get_time(&date, "%Y-%m-%d %H:%M:%S"))) return false;
  date.tm_isdst = -1;
  const int64_t time = std::mktime(&date);
  if (time <= 0 || time - Clock::now() > furthest) return false;
  world.setClock(time);
  return true;
}

const std::map<std::string, bool (*)(World&, const Numbers&)> kVerbs = {
    {"add", add},
    {"reduce", reduce},
    {"charge", charge},
    {"addallres", addResources},
    {"delallres", clearResources},
    {"delItem", clearBag},
    {"addallhero", addAll<Kind::Hero, ConfigData::HeroConfig>},
    {"addallbaoju", addAll<Kind::HeroTreasure, ConfigData::TreasureBaseConfig>},
    {"alljunshi", addAll<Kind::Counsellor, ConfigData::CounsellorConfig>},
    {"addallod", addAll<Kind::Ordnance, ConfigData::OrdnanceConfig>},
    {"as", addAll<Kind::Soldier, ConfigData::ArmKindsConfig>},
    {"bl", build},
    {"mail", compensate},
    {"prices", changePrices},
    {"rules", changeRules},
};

}  // namespace

bool isCommand(const std::string& line) { return line.starts_with("zb "); }

bool obey(World& world, const std::string& line) {
  std::istringstream words(line);
  std::string zb, name;
  words >> zb >> name;
  if (name == "changeTime") return changeTime(world, words);

  auto verb = kVerbs.find(name);
  Numbers numbers{};
  for (int64_t& number : numbers)
    if (!(words >> number)) break;
  return verb != kVerbs.end() && verb->second(world, numbers);
}
