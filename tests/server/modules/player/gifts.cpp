// What the player gets for logging in day after day, and the titles and head frames that he wears.
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "server/world.h"

namespace {

int takeDay(Player& player, int day) {
  constexpr int notYet = -1;
  Json& gift = player.part("legionrewardinfo");
  if (!gift.is_object()) return notYet;
  Json& waiting = gift["canGet"];
  auto found = std::ranges::find(waiting, Json(day));
  if (found == waiting.end()) return notYet;
  waiting.erase(found);
  for (int reward : ConfigDataManager::find(ConfigData::DayLandConfig, day).cells<int>("rewardId"))
    for (const RewardItem& item :
         ConfigDataManager::find(ConfigData::FixRewardConfig, reward).cells<RewardItem>("reward"))
      player.add(item);
  return 0;
}

// Another day's gift waits. After the last of them there is the reel, each day anew.
void beginDay(Player& player) {
  Json& gift = player.part("legionrewardinfo");
  if (!gift.is_object() || !gift.contains("allDay")) return;
  int day = gift["allDay"], last = int(ConfigDataManager::table(ConfigData::DayLandConfig).size());
  bool isOver = day <= 0 || day >= last;
  gift["allDay"] = isOver ? 0 : day + 1;
  if (!isOver) gift["canGet"].push_back(day + 1);
}

// Once a day each of the three columns gives a prize, another one each time. Who only asks hears whether today's waits.
Json drawReel(Player& player, bool draws, size_t& times) {
  constexpr int drawn = -1;
  constexpr int64_t gold[] = {20, 5, 50, 10, 15}, prosperity[] = {300, 150, 250, 500, 200};
  constexpr RewardItem things[] = {{GamePowerConfig::Item, 4013, 1},   {GamePowerConfig::Soldier, 105, 1},
                                   {GamePowerConfig::Hero, 101, 1},    {GamePowerConfig::Item, 4014, 1},
                                   {GamePowerConfig::Soldier, 304, 1}, {GamePowerConfig::Hero, 102, 1},
                                   {GamePowerConfig::Soldier, 405, 1}};
  Json& gift = player.part("legionrewardinfo");
  if (!gift.is_object() || gift.value("allDay", 1) != 0) return {{"rs", drawn}};
  Json columns = Json::array();
  if (!draws) return {{"rs", 0}, {"rewardInfo", columns}};
  const RewardItem prizes[] = {
      {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, gold[times % std::size(gold)]},
      {GamePowerConfig::Resource, PlayerPowerDefine::POWER_boom, prosperity[times % std::size(prosperity)]},
      things[times % std::size(things)]};
  ++times;
  for (const RewardItem& prize : prizes) {
    columns.push_back({{"power", prize.power}, {"itemId", prize.typeid_}, {"num", prize.num}});
    player.add(prize);
  }
  gift["allDay"] = drawn;
  player.deliveredAs = 4;  // the columns show it
  return {{"rs", 0}, {"rewardInfo", columns}};
}

// Titles and frames last for a time.
Json& owned(World& world, const char* list) {
  Json& all = world.player.part(list);
  for (size_t i = all.size(); i-- > 0;)
    if (all[i]["end"] <= world.now()) all.erase(i);
  return all;
}
void addHonours(World& world, const char* list) {
  if (world.player.part(list).is_null()) world.player.part(list) = Json::array();
  for (Json& one : world.player.part(list)) one["end"] = world.now() + one["time"].get<int64_t>();
  world.atLogin[list] = [&world, list] {
    Json all = owned(world, list);
    for (Json& one : all) {
      one["time"] = one["end"].get<int64_t>() - world.now();
      one.erase("end");
    }
    return all;
  };
}

// Wears it, or takes it off when it is worn. Of frames one is worn at a time.
Json wear(Json& owned, const char* key, int id, bool oneAtATime) {
  constexpr int notOwned = -1;
  auto found = std::ranges::find_if(owned, [&](const Json& one) { return one[key] == id; });
  if (found == owned.end()) return {{"rs", notOwned}};
  int use = found->value("use", 0) == 0;
  if (oneAtATime)
    for (Json& other : owned) other["use"] = 0;
  (*found)["use"] = use;
  return {{"rs", 0}, {key, id}, {"use", use}};
}

}  // namespace

void addGiftRules(World& world) {
  Player& player = world.player;
  world.on(20015, [&player](const Json& request) {
    return Json{{"rs", takeDay(player, request["dayNum"])}, {"dayNum", request["dayNum"]}};
  });
  world.on(20016, [&player, times = size_t(0)](const Json& request) mutable {
    return drawReel(player, request.value("type", 0) == 1, times);
  });
  world.onNewDay.push_back([&player] { beginDay(player); });
  world.on(20300, [](const Json&) { return Json{{"rs", 0}}; });
  for (const char* list : {"titleInfos", "frameInfos"}) addHonours(world, list);
  world.on(20802,
           [&world](const Json& request) { return wear(owned(world, "titleInfos"), "id", request["id"], false); });
  world.on(20805, [&world](const Json& request) {
    return wear(owned(world, "frameInfos"), "frameId", request["frameId"], true);
  });
}
