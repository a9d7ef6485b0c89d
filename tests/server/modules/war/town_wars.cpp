// The wars over towns. The world's data keep them: "towns" tells by id which legion holds one, "townWars" until when it is
// fought over.
#include "server/modules/war/city_war.h"

namespace {

std::string key(int id) { return std::to_string(id); }

struct Towns {
  enum Status { OPEN = 1, WAR };
  World& world;

  std::string own() const { return world.player.info.value("legionName", ""); }
  std::string holder(int id) const { return world.data["towns"].value(key(id), ""); }
  int64_t warLeft(int id) const {
    return std::max<int64_t>(0, world.data["townWars"].value(key(id), int64_t{0}) - world.now());
  }
  Json info(Row town) const {
    int id = town.num("ID");
    return {{"townId", id},
            {"townStatus", warLeft(id) > 0 ? WAR : OPEN},
            {"x", town.num("dataX")},
            {"y", town.num("dataY")},
            {"legionName", holder(id)}};
  }
  Json tiles() const {
    Json all = Json::array();
    for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig)) {
      int64_t left = warLeft(town.num("ID"));
      Json army = team(town.num("ID"));
      all.push_back({{"x", town.num("dataX")},
                     {"y", town.num("dataY")},
                     {"tileType", int(WorldTileType::CityWar)},
                     {"townInfo",
                      {{"townId", town.num("ID")},
                       {"stateStatus", left > 0 ? WAR : OPEN},
                       {"nextStateTime", left},
                       {army["type"] == 1 ? "attackNum" : "defendNum", army["totalTeamNum"]},
                       {"legionName", holder(town.num("ID"))}}}});
    }
    return all;
  }
  Json team(int id) const {
    int64_t capacity = 0;
    auto teams = teamsAt(world, ConfigDataManager::find(ConfigData::TownWarConfig, id));
    for (const Json& one : teams) capacity += one["capacity"].get<int64_t>();
    return {{"type", !own().empty() && holder(id) == own() ? 2 : 1},
            {"totalCapacity", capacity},
            {"totalTeamNum", teams.size()},
            {"selfTeamNum", teams.size()}};
  }
  // Who comes to a town of his own legion stays for its defence.
  bool findGoal(WorldTile at, MarchGoal& goal) const {
    Row town = ConfigDataManager::find(ConfigData::TownWarConfig, {{"dataX", at.x}, {"dataY", at.y}});
    if (!town || own().empty() || holder(town.num("ID")) != own()) return false;
    goal = {.type = MarchTarget::TOWN_PVP, .name = std::string(town.text("stateName")), .stays = March::LEGION_FIGHT};
    return true;
  }
  Json legions(int id) const { return warLeft(id) > 0 ? Json::array({{{"legionName", own()}}}) : Json::array(); }
  Json look(const Json& request) const {
    constexpr int unknown = -1, leastToAttack = 100'000;
    Row town = ConfigDataManager::find(ConfigData::TownWarConfig,
                                       {{"dataX", request["x"].get<int>()}, {"dataY", request["y"].get<int>()}});
    if (!town) return {{"rs", unknown}};
    int id = town.num("ID");
    return {{"rs", 0},
            {"townInfo", info(town)},
            {"nextStateTime", warLeft(id)},
            {"marchTime", marchTime(world, town)},
            {"townLegionList", legions(id)},
            {"buffIdList", town.cells<int>("buffGroundID")},
            {"teamInfo", team(id)},
            {"minAttackCapacity", leastToAttack}};
  }
  Json declare(int id) {
    constexpr int noLegion = -1, lasts = 3600;
    if (own().empty()) return {{"rs", noLegion}};
    world.data["townWars"][key(id)] = world.now() + lasts;
    return {{"rs", 0},
            {"townId", id},
            {"townStatus", WAR},
            {"nextStateTime", lasts},
            {"townLegionList", legions(id)},
            {"teamInfo", team(id)}};
  }
};

}  // namespace

void addTownWarRules(World& world) {
  for (const char* part : {"towns", "townWars"}) world.data[part] = Json::object();
  Towns towns{world};
  // The player's legion has two far from here; over one of them there is war.
  if (constexpr int held = 1, fought = 5, hour = 3600; !towns.own().empty()) {
    for (int id : {held, fought}) world.data["towns"][key(id)] = towns.own();
    world.data["townWars"][key(fought)] = world.now() + hour;
  }
  world.tiles.push_back([towns] { return towns.tiles(); });
  world.goals.push_back([towns](WorldTile at, MarchGoal& goal) { return towns.findGoal(at, goal); });
  world.on(470000, [towns](const Json& request) { return towns.look(request); });
  world.on(470100, [towns](const Json& request) mutable { return towns.declare(request["townId"]); });
  world.on(470006, [towns](const Json&) {
    constexpr int declarations = 3;
    Json own = Json::array();
    for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig))
      if (!towns.own().empty() && towns.holder(town.num("ID")) == towns.own()) own.push_back(towns.info(town));
    return Json{{"rs", 0}, {"townInfoList", own}, {"remainTimes", declarations}, {"maxTimes", declarations}};
  });
  // Nothing to report, to rank or to trade yet.
  for (int command : {470002, 470005, 470007}) world.on(command, [](const Json&) { return Json{{"rs", -1}}; });
  world.on(470201, [towns](const Json&) {
    Json states = Json::array();
    for (const auto& [id, legion] : towns.world.data["towns"].items())
      states.push_back({{"typeId", std::stoi(id)}, {"state", legion == towns.own() ? 1 : 2}});
    return Json{{"rs", 0}, {"townStateInfoList", states}};
  });
}
