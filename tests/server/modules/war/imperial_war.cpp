// The war over the imperial cities. While it is on, a legion of the neighbourhood occupies each of them, minute by minute.
#include "game/battle_type.h"
#include "server/modules/war/city_war.h"

namespace {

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
      price.push_back(sale.cell<RewardItem>("expend"));
      gains.push_back(sale.cell<RewardItem>("gain"));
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
    Json state{{"legionName", ""},
               {"cityStatus", status()},
               {"nextStateTime", left()},
               {"integralSpeed", 0},
               {"occupyNum", 0}};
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
      if (!isTaken)
        defenders.push_back({{"headId", member->iconId}, {"name", member->name}, {"playerId", member->playerId}});
    return state;
  }

  World& world_;
  int64_t began_ = 0, until_ = 0;
  std::map<int, int64_t> taken_;  // by the player, and when
  int bought_ = 0;
};

}  // namespace

void addImperialWarRules(World& world) {
  auto cities = std::make_shared<EmperorCities>(world);
  world.onActivity[EmperorCities::activity].push_back([cities](bool isOpen) { cities->change(isOpen); });
  world.goals.push_back([cities](WorldTile at, MarchGoal& goal) { return cities->findGoal(at, goal); });
  world.tiles.push_back([cities] { return cities->tiles(); });
  world.on(550000, [cities](const Json& request) {
    constexpr int unknown = -1;
    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, request["cityId"].get<int>());
    return city ? cities->look(city) : Json{{"rs", unknown}};
  });
  world.on(550001, [cities](const Json&) {
    Json list = Json::array();
    for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig))
      list.push_back({{"cityInfo", cities->info(city)}, {"officeBuff", 0}, {"rewardState", 0}});
    return Json{{"rs", 0}, {"cityStateInfoList", list}};
  });
  world.on(550003, [](const Json&) { return Json{{"rs", 0}}; });
  world.on(550004, [cities](const Json&) { return cities->war(); });
  world.on(550005, [cities](const Json& request) { return cities->buyCommand(request["buyCount"]); });
}
