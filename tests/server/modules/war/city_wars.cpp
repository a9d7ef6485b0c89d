// The wars over towns, lord cities and imperial cities. Towns are kept in the world's data: "towns" tells by id which legion
// holds one, "townWars" until when it is fought over.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/world/world_proxy.h"
#include "server/march_goal.h"
#include "server/modules/army/way.h"
#include "server/world.h"

namespace {

const Json granted{{"rs", 0}};

std::string key(int id) { return std::to_string(id); }

int marchTime(const World& world, Row place) {
  return marchSeconds(world.player, {place.num("dataX"), place.num("dataY")});
}

// The player's teams that are there, or on their way.
std::vector<Json> teamsAt(World& world, Row place, std::optional<March> as = {}) {
  std::vector<Json> there;
  for (const Json& team : world.player.part("list")) {
    bool isThere = team["x"] == place.num("dataX") && team["y"] == place.num("dataY");
    if (isThere && (as ? team["type"] == int(*as) : team["type"] != int(March::RETURN))) there.push_back(team);
  }
  return there;
}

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
  Json legions(int id) const {
    return warLeft(id) > 0 ? Json::array({{{"legionName", own()}}}) : Json::array();
  }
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
    return {{"rs", 0},          {"townId", id},          {"townStatus", WAR}, {"nextStateTime", lasts},
            {"townLegionList", legions(id)}, {"teamInfo", team(id)}};
  }
};

void addTowns(World& world) {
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

// Lord cities are at war while their activity is open: legions gather for the first half of it, then they fight.
void addLordCities(World& world) {
  constexpr int activity = 205, warLasts = 420;
  enum State { TRUCE = 0, READY = 2, BATTLE = 3 };
  auto warUntil = std::make_shared<int64_t>(0);
  auto votedFor = std::make_shared<std::map<int, int64_t>>();
  auto holder = [&world](int id) -> const Cast::Legion& { return world.cast.legions()[size_t(id - 1)]; };
  auto host = [=, &world](int id) {
    int64_t left = std::max<int64_t>(0, *warUntil - world.now()), ready = std::max<int64_t>(0, left - warLasts / 2);
    return Json{{"cityId", id},
                {"cityState", left > 0 ? 1 : 0},
                {"prepareTime", ready},
                {"timeLeft", ready > 0 ? 0 : left},
                {"startTime", nextOpening(world, activity)},
                {"hostLegion", holder(id).name},
                {"hostCommander", holder(id).leaderName}};
  };
  world.onActivity[activity].push_back([=, &world](bool isOpen) {
    *warUntil = isOpen ? world.now() + warLasts : 0;
    for (Row city : ConfigDataManager::table(ConfigData::CityBattleConfig))
      world.push(360043, {{"rechangeTime", 0}, {"host", host(city.num("ID"))}});
  });
  world.on(360010, [=](const Json&) {
    Json cities = Json::array();
    for (Row city : ConfigDataManager::table(ConfigData::CityBattleConfig)) {
      Json now = host(city.num("ID"));
      cities.push_back({{"cityId", city.num("ID")},
                        {"cityState", now["cityState"] == 0 ? TRUCE : now["prepareTime"] > 0 ? READY : BATTLE},
                        {"startTime", now["startTime"]},
                        {"legionName", now["hostLegion"]}});
    }
    return Json{{"rs", 0}, {"cityInfos", cities}};
  });
  world.on(360011, [=](const Json& request) { return Json{{"rs", 0}, {"host", host(request["cityId"])}}; });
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
  // What the skill does to the other player is his own matter.
  world.on(360051, [](const Json& request) { return Json{{"rs", 0}, {"typeId", request["typeId"]}}; });
  world.on(360046, [](const Json&) { return Json{{"rs", 0}, {"myQualify", 1}, {"infos", Json::array()}}; });
}

// While the war is on, a legion of the neighbourhood occupies each of them, minute by minute.
class EmperorCities {
 public:
  explicit EmperorCities(World& world) : world_(world) {}

  void change(bool isWar) {
    constexpr int lasts = 420;
    began_ = world_.now();
    until_ = isWar ? began_ + lasts : 0;
    bought_ = 0;
    taken_.clear();
    for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig)) tell(city);
  }
  // The first of the defenders stands for all of them.
  bool findGoal(WorldTile at, MarchGoal& goal) {
    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, {{"dataX", at.x}, {"dataY", at.y}});
    if (!city || !isWar()) return false;
    goal = {.type = MarchTarget::IMPERIAL_PVP,
            .name = std::string(city.text("cityName")),
            .fightType = BattleType::emperor_city,
            .stays = March::IMPERIAL_FIGHT};
    if (holder(city) != own()) goal.guards = playersArmy(*world_.cast.membersOf(holder(city)).front());
    goal.onFought = [this, id = city.num("ID")](const FightResult& result) {
      if (result.won) taken_[id] = world_.now();
      world_.after(1, [this, id] { tell(ConfigDataManager::find(ConfigData::EmperorWarConfig, id)); });
      return std::vector<RewardItem>();
    };
    return true;
  }
  Json info(Row city) const {
    return {{"cityId", city.num("ID")},
            {"legionName", isWar() ? holder(city) : ""},
            {"cityStatus", status()},
            {"x", city.num("dataX")},
            {"y", city.num("dataY")}};
  }
  Json look(Row city) const {
    Json answer = contest(city);
    answer.update({{"rs", 0}, {"cityInfo", info(city)}, {"marchTime", marchTime(world_, city)}});
    if (!isWar()) answer["openTime"] = nextOpening(world_, activity);
    for (const char* part : {"legionName", "cityStatus"}) answer.erase(part);
    return answer;
  }
  Json tiles() const {
    Json all = Json::array();
    for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig)) {
      Json place = contest(city);
      place["cityId"] = city.num("ID");
      for (const char* part : {"defLegionName", "defTeamList"}) place.erase(part);
      all.push_back({{"x", city.num("dataX")},
                     {"y", city.num("dataY")},
                     {"tileType", int(WorldTileType::EmperorCity)},
                     {"cityInfo", place}});
    }
    return all;
  }
  Json war() const {
    return {{"rs", 0}, {"cityStatus", status()}, {"nextStateTime", left()}, {"boughtTimes", bought_}};
  }
  Json buyCommand(int count) {
    constexpr int noGold = -1, soldOut = -2;
    std::vector<RewardItem> price, gains;
    for (int step = bought_ + 1; step <= bought_ + count; ++step) {
      Row sale = ConfigDataManager::find(ConfigData::EmperorWarResourceConfig, step);
      if (!sale) return {{"rs", soldOut}};
      for (const RewardItem& item : sale.cells<RewardItem>("expend")) price.push_back(item);
      for (const RewardItem& item : sale.cells<RewardItem>("gain")) gains.push_back(item);
    }
    if (!world_.player.pay(price)) return {{"rs", noGold}};
    for (const RewardItem& item : gains) world_.player.add(item);
    bought_ += count;
    return {{"rs", 0}, {"boughtTimes", bought_}};
  }

  static constexpr int activity = 207;

 private:
  enum Status { RESTS = 1, FOUGHT = 4 };
  bool isWar() const { return until_ > world_.now(); }
  int status() const { return isWar() ? FOUGHT : RESTS; }
  int64_t left() const {
    return std::max<int64_t>(1, (isWar() ? until_ : nextOpening(world_, activity)) - world_.now());
  }
  std::string own() const { return world_.player.info.value("legionName", ""); }
  std::string holder(Row city) const {
    if (taken_.contains(city.num("ID"))) return own();
    return world_.cast.legions()[size_t(city.num("ID")) % world_.cast.legions().size()].name;
  }
  void tell(Row city) const {
    Json push = contest(city);
    push.update({{"rs", 0}, {"cityId", city.num("ID")}});
    world_.push(551000, push);
  }
  Json contest(Row city) const {
    Json state{{"legionName", ""},     {"cityStatus", status()}, {"nextStateTime", left()},
               {"integralSpeed", 0}, {"occupyNum", 0}};
    if (!isWar()) return state;
    int whole = city.num("occupyNum"), speed = city.num("integralSpeed");
    auto taken = taken_.find(city.num("ID"));
    bool isTaken = taken != taken_.end();
    int64_t held = isTaken ? speed * (world_.now() - taken->second) : whole / 3 + speed * (world_.now() - began_);
    state.update({{"legionName", holder(city)},
                  {"integralSpeed", held < whole ? speed : 0},
                  {"occupyNum", std::min<int64_t>(whole, held)},
                  {"defLegionName", holder(city)}});
    Json& defenders = state["defTeamList"] = Json::array();
    const Json& player = world_.player.info;
    for (size_t i = teamsAt(world_, city, March::IMPERIAL_FIGHT).size(); i > 0; --i)
      defenders.push_back({{"headId", player["iconId"]}, {"name", player["name"]}, {"playerId", player["playerId"]}});
    for (const Cast::Person* member : world_.cast.membersOf(holder(city)))
      if (!isTaken) defenders.push_back({{"headId", member->iconId}, {"name", member->name}, {"playerId", member->playerId}});
    return state;
  }

  World& world_;
  int64_t began_ = 0, until_ = 0;
  std::map<int, int64_t> taken_;  // by the player, and when
  int bought_ = 0;
};

void addEmperorCities(World& world) {
  auto cities = std::make_shared<EmperorCities>(world);
  world.onActivity[EmperorCities::activity].push_back([cities](bool isOpen) { cities->change(isOpen); });
  world.goals.push_back([cities](WorldTile at, MarchGoal& goal) { return cities->findGoal(at, goal); });
  world.tiles.push_back([cities] { return cities->tiles(); });
  world.on(550000, [cities](const Json& request) {
    return cities->look(ConfigDataManager::find(ConfigData::EmperorWarConfig, request["cityId"].get<int>()));
  });
  world.on(550001, [cities](const Json&) {
    Json list = Json::array();
    for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig))
      list.push_back({{"cityInfo", cities->info(city)}, {"officeBuff", 0}, {"rewardState", 0}});
    return Json{{"rs", 0}, {"cityStateInfoList", list}};
  });
  world.on(550003, [](const Json&) { return granted; });
  world.on(550004, [cities](const Json&) { return cities->war(); });
  world.on(550005, [cities](const Json& request) { return cities->buyCommand(request["buyCount"]); });
}

}  // namespace

void addCityWarRules(World& world) {
  addTowns(world);
  addLordCities(world);
  addEmperorCities(world);
}
