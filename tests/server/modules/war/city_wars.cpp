// The wars over towns, lord cities and imperial cities. Towns are kept in the world's data: "towns" tells by id which legion
// holds one, "townWars" until when it is fought over, "townReports" how the last fight there went.
#include "framework/config_data_manager.h"
#include "game/proxy/world/world_proxy.h"
#include "server/world.h"

namespace {

const Json granted{{"rs", 0}};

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
      all.push_back({{"x", town.num("dataX")},
                     {"y", town.num("dataY")},
                     {"tileType", int(WorldTileType::CityWar)},
                     {"townInfo",
                      {{"townId", town.num("ID")},
                       {"stateStatus", left > 0 ? WAR : OPEN},
                       {"nextStateTime", left},
                       {"legionName", holder(town.num("ID"))}}}});
    }
    return all;
  }
  Json ranks() const {
    std::map<std::string, int> areas;
    for (const auto& [id, legion] : world.data["towns"].items())
      if (!legion.get<std::string>().empty()) ++areas[legion];
    std::vector<std::pair<int, std::string>> order;
    for (const auto& [legion, area] : areas) order.emplace_back(-area, legion);
    std::ranges::sort(order);
    Json list = Json::array();
    for (const auto& [area, legion] : order) {
      Json king = Json::object();
      for (const Cast::Legion& one : world.cast.legions())
        if (const Cast::Person* leader = one.name == legion ? world.cast.find(one.leaderName) : nullptr)
          king = {{"name", leader->name}, {"headIcon", leader->iconId}, {"playerId", leader->playerId}};
      list.push_back({{"rank", list.size() + 1}, {"legionName", legion}, {"townKingInfo", king}, {"totalArea", -area}});
    }
    return {{"rs", 0}, {"townRankInfoList", list}};
  }
  Json team(int id) const {
    return {{"type", holder(id) == own() ? 2 : 1}, {"totalCapacity", 0}, {"totalTeamNum", 0}, {"selfTeamNum", 0}};
  }
  Json legions(int id) const {
    return warLeft(id) > 0 ? Json::array({{{"legionName", own()}}}) : Json::array();
  }
  Json look(const Json& request) const {
    constexpr int unknown = -1, leastToAttack = 100'000;
    Row town = ConfigDataManager::find(ConfigData::TownWarConfig,
                                       {{"dataX", request["x"].get<int>()}, {"dataY", request["y"].get<int>()}});
    if (!town) return {{"rs", unknown}};
    int id = town.num("ID");
    Row march = ConfigDataManager::find(ConfigData::WorldMarchingConfig, 1);
    double way = std::hypot(world.player.info["worldTileX"].get<double>() - town.num("dataX"),
                            world.player.info["worldTileY"].get<double>() - town.num("dataY"));
    return {{"rs", 0},
            {"townInfo", info(town)},
            {"nextStateTime", warLeft(id)},
            {"marchTime", int(way * march.num("timeEach") + march.num("timeLimit"))},
            {"townLegionList", legions(id)},
            {"buffIdList", town.cells<int>("buffGroundID")},
            {"teamInfo", team(id)},
            {"minAttackCapacity", leastToAttack}};
  }
  Json declare(int id) {
    constexpr int noLegion = -1, lasts = 3600;
    if (own().empty()) return {{"rs", noLegion}};
    world.data["townWars"][key(id)] = world.now() + lasts;
    return {{"rs", 0},          {"townId", id},          {"townStatus", WAR}, {"nextStateTime", lasts},
            {"townLegionList", legions(id)}, {"teamInfo", team(id)}};
  }
};

void addTowns(World& world) {
  for (const char* part : {"towns", "townWars", "townReports"}) world.data[part] = Json::object();
  Towns towns{world};
  // The player's legion has two far from here; over one of them there is war.
  if (constexpr int held = 1, fought = 5, hour = 3600; !towns.own().empty()) {
    for (int id : {held, fought}) world.data["towns"][key(id)] = towns.own();
    world.data["townWars"][key(fought)] = world.now() + hour;
  }
  world.tiles.push_back([towns] { return towns.tiles(); });
  world.on(470000, [towns](const Json& request) { return towns.look(request); });
  world.on(470100, [towns](const Json& request) mutable { return towns.declare(request["townId"]); });
  world.on(470002, [&world](const Json& request) {
    constexpr int neverFought = -1;
    return world.data["townReports"].value(key(request["townId"]), Json{{"rs", neverFought}});
  });
  world.on(470005, [towns](const Json&) { return towns.ranks(); });
  world.on(470007, [towns](const Json& request) {
    constexpr int notHeld = -1, offers = 4, aDay = 10, worst = 80, step = 10;
    int id = request["townId"];
    if (towns.own().empty() || towns.holder(id) != towns.own()) return Json{{"rs", notHeld}};
    Json list = Json::array();
    for (int i = 0; i < offers; ++i) list.push_back({{"exchangeRatio", worst + step * ((id + i) % offers)}});
    return Json{{"rs", 0}, {"exchangeInfoList", list}, {"curTownTradeNum", 0}, {"maxTownTradeNum", aDay}};
  });
  world.on(470006, [towns](const Json&) {
    constexpr int declarations = 3;
    Json own = Json::array();
    for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig))
      if (!towns.own().empty() && towns.holder(town.num("ID")) == towns.own()) own.push_back(towns.info(town));
    return Json{{"rs", 0}, {"townInfoList", own}, {"remainTimes", declarations}, {"maxTimes", declarations}};
  });
  world.on(470201, [towns](const Json&) {
    Json states = Json::array();
    for (const auto& [id, legion] : towns.world.data["towns"].items())
      states.push_back({{"typeId", std::stoi(id)}, {"state", legion == towns.own() ? 1 : 2}});
    return Json{{"rs", 0}, {"townStateInfoList", states}};
  });
}

// Lord cities are at war while their activity is open.
void addLordCities(World& world) {
  constexpr int activity = 205, warLasts = 420, peace = 3600;
  auto warUntil = std::make_shared<int64_t>(0);
  auto votedFor = std::make_shared<std::map<int, int64_t>>();
  world.onActivity[activity].push_back(
      [&world, warUntil](bool isOpen) { *warUntil = isOpen ? world.now() + warLasts : 0; });
  auto holder = [&world](int id) -> const Cast::Legion& { return world.cast.legions()[size_t(id - 1)]; };
  world.on(360010, [=, &world](const Json&) {
    Json cities = Json::array();
    bool isWar = *warUntil > world.now();
    for (Row city : ConfigDataManager::table(ConfigData::CityBattleConfig))
      cities.push_back({{"cityId", city.num("ID")},
                        {"cityState", isWar ? 3 : 0},
                        {"startTime", world.now() + peace},
                        {"legionName", holder(city.num("ID")).name}});
    return Json{{"rs", 0}, {"cityInfos", cities}};
  });
  world.on(360011, [=, &world](const Json& request) {
    int64_t left = std::max<int64_t>(0, *warUntil - world.now()), ready = std::max<int64_t>(0, left - warLasts / 2);
    const Cast::Legion& legion = holder(request["cityId"]);
    return Json{{"rs", 0},
                {"host",
                 {{"cityId", request["cityId"]},
                  {"cityState", left > 0 ? 1 : 0},
                  {"prepareTime", ready},
                  {"timeLeft", ready > 0 ? 0 : left},
                  {"startTime", world.now() + peace},
                  {"hostLegion", legion.name},
                  {"hostCommander", legion.leaderName}}}};
  });
  world.on(360042, [](const Json&) {
    return Json{{"rs", 0}, {"infos", {{"attackTime", 0}, {"defendTime", 0}, {"rechangeTime", 0}, {"participate", 1}}}};
  });
  world.on(360017, [=, &world](const Json& request) {
    Json votes = Json::array();
    for (const Cast::Legion& legion : world.cast.legions()) {
      int64_t capacity = 0;
      for (const Cast::Person* member : world.cast.membersOf(legion.name)) capacity += member->capacity;
      int64_t id = std::stoll(legion.legionId);
      votes.push_back({{"legionId", id}, {"legionName", legion.name}, {"capacity", capacity}, {"votes", 3 * legion.level}});
    }
    int64_t voted = votedFor->contains(request["cityId"]) ? votedFor->at(request["cityId"]) : 0;
    return Json{{"rs", 0}, {"voteInfos", votes}, {"voteLegionId", voted}, {"drawVoteTime", 0}};
  });
  world.on(360015, [votedFor](const Json& request) {
    const Json& legion = request["legionId"];
    (*votedFor)[request["cityId"]] = legion.is_string() ? std::stoll(legion.get<std::string>()) : legion.get<int64_t>();
    return granted;
  });
  world.on(360018, [&world](const Json&) {
    for (const RewardItem& item : ConfigDataManager::find(ConfigData::CityGuessConfig, 1).cells<RewardItem>("failReward"))
      world.player.add(item);
    return granted;
  });
  world.on(360046, [](const Json&) { return Json{{"rs", 0}, {"myQualify", 1}, {"infos", Json::array()}}; });
}

// While the war is on, a legion of the neighbourhood occupies each of them.
void addEmperorCities(World& world) {
  constexpr int activity = 207, peace = 3600, minute = 60;
  enum Status { RESTS = 1, FOUGHT = 4 };
  auto isOpen = std::make_shared<bool>(false);
  world.onActivity[activity].push_back([isOpen](bool open) { *isOpen = open; });
  auto holder = [&world](Row city) -> const Cast::Legion& {
    return world.cast.legions()[size_t(city.num("ID")) % world.cast.legions().size()];
  };
  auto info = [isOpen, holder](Row city) {
    return Json{{"cityId", city.num("ID")},
                {"legionName", *isOpen ? holder(city).name : ""},
                {"cityStatus", int(*isOpen ? FOUGHT : RESTS)},
                {"x", city.num("dataX")},
                {"y", city.num("dataY")}};
  };
  world.on(550000, [=, &world](const Json& request) {
    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, request["cityId"].get<int>());
    Json answer{{"rs", 0},        {"cityInfo", info(city)}, {"nextStateTime", peace},
                {"marchTime", 600}, {"integralSpeed", 0},     {"occupyNum", 0},
                {"openTime", world.now() + peace}};
    if (!*isOpen) return answer;
    answer["integralSpeed"] = city.num("integralSpeed");
    answer["occupyNum"] = city.num("occupyNum") / 3;
    answer["defLegionName"] = holder(city).name;
    for (const Cast::Person* member : world.cast.membersOf(holder(city).name))
      answer["defTeamList"].push_back({{"headId", member->iconId}, {"name", member->name}, {"playerId", member->playerId}});
    return answer;
  });
  world.on(550001, [info](const Json&) {
    Json cities = Json::array();
    for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig))
      cities.push_back({{"cityInfo", info(city)}, {"officeBuff", 0}, {"rewardState", 0}});
    return Json{{"rs", 0}, {"cityStateInfoList", cities}};
  });
  world.on(550003, [](const Json&) { return granted; });
  world.on(550004, [=](const Json&) {
    return Json{{"rs", 0}, {"cityStatus", *isOpen ? 3 : 1}, {"nextStateTime", minute}, {"boughtTimes", 0}};
  });
}

}  // namespace

void addCityWarRules(World& world) {
  addTowns(world);
  addLordCities(world);
  addEmperorCities(world);
}
