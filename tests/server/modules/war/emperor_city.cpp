// The war over the imperial cities. While it is on, a legion of the neighbourhood occupies each of them, minute by
// minute. Afterwards it holds the city, which yields something each hour; its members fetch that three times a day.
#include <ctime>

#include "game/battle_type.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "server/bonuses.h"
#include "server/modules/player/honours.h"
#include "server/modules/war/city_war.h"
#include "server/modules/world/cities.h"
#include "server/ranking.h"

namespace {

using enum EmperorCityProxy::Command;
using enum EmperorReward;

class EmperorCities {
 public:
  explicit EmperorCities(World& world) : world_(world) {}

  // The war begins, or it is over.
  void onWar(bool begins) {
    if (!begins) {
      for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig)) {
        if (occupied(city) < city.num("occupyNum")) continue;  // whoever stands in it came too late
        std::string next = legionIn(city);
        std::string& held = held_[city.num("ID")];
        if (held == next) continue;
        held = next;
        yieldsSince_[city.num("ID")] = world_.now();
        if (sieges_.contains(city.num("ID")) && next == own())
          world_.player.did(Player::TAKE_IMPERIAL_CITY, city.num("type"));
      }
    }

    if (begins && rankReward() == WAITS) mailUntaken(world_, "皇城争霸", prizes());
    began_ = world_.now();
    until_ = begins ? began_ + durationOf(world_, activity) : 0;
    bought_ = 0;
    sieges_.clear();
    beaten_.clear();
    world_.cancel(next_);

    if (begins) {
      reports_ = Json::array();
      merits_.clear();
      legionMerits_.clear();
      isRewarded_ = false;
      skirmish();
    }

    for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig)) tell(city);
    if (!begins) crown();
  }
  void renameLegion(const std::string& from, const std::string& to) {
    for (auto& [id, legion] : held_)
      if (legion == from) legion = to;
    for (auto& [id, siege] : sieges_)
      if (siege.by == from) siege.by = to;
    renameKey(legionMerits_, from, to);
  }
  void leaveLegion(const std::string& legion, bool isGone) {
    if (!isGone) return;
    std::erase_if(held_, [&](const auto& held) { return held.second == legion; });
    std::erase_if(sieges_, [&](const auto& siege) { return siege.second.by == legion; });
  }
  void renamePlayer(const std::string& from, const std::string& to) {
    renameKey(merits_, from, to);
    for (Json& report : reports_) {
      for (const char* side : {"ourSideName", "enemyName"})
        if (report[side] == from) report[side] = to;
    }
  }
  // The defenders of an imperial city: they have to be beaten one after the other.
  bool findGoal(WorldTile at, MarchGoal& goal) {
    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, {{"dataX", at.x}, {"dataY", at.y}});
    constexpr int largest = 60;  // level of a city
    if (!city || !isWar() || !mayFight(city)) return false;

    goal = {.type = MarchTarget::IMPERIAL_PVP,
            .name = std::string(city.text("cityName")),
            .fightType = BattleType::emperor_city,
            .stays = March::IMPERIAL_FIGHT,
            .icon = isCamp(city) ? 0 : cityIcon(largest),
            .support = supportAt(city)};

    if (auto defenders = defendersOf(city); legionIn(city) != own() && !defenders.empty())
      goal.guards = typicalArmy(*defenders.front());
    goal.onFought = [this, id = city.num("ID")](const FightResult& result) { return fought(id, result); };
    return true;
  }
  std::vector<RewardItem> fought(int id, const FightResult& result) {
    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, id);
    const std::string enemy = legionIn(city);
    if (result.won) beaten_[id].insert(result.order().right.name);

    if (result.won && defendersOf(city).empty()) {
      constexpr int forCity = 200;  // merits
      sieges_[id] = {.by = own(), .since = world_.now()};
      merits_[world_.player.name()] += forCity;
      legionMerits_[own()] += forCity;
    }

    note(id, {world_.player.name(), own()}, {result.order().right.name, enemy}, result.won, result.id);
    constexpr int afterwards = 1;  // s: by then the team has its place in the city
    world_.after(afterwards, [this, id] { tell(ConfigDataManager::find(ConfigData::EmperorWarConfig, id)); });
    return {};  // the army takes nothing home
  }
  Json info(Row city) const {
    return {{"cityId", city.num("ID")},
            {"legionName", contest(city)["legionName"]},
            {"cityStatus", status(city)},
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
  Json list() const {
    Json all = Json::array();
    for (Row city : ConfigDataManager::table(ConfigData::EmperorWarConfig)) {
      all.push_back(
          {{"cityInfo", info(city)}, {"officeBuff", office * city.num("type")}, {"rewardState", rewardOf(city)}});
    }
    return {{"rs", 0}, {"cityStateInfoList", all}};
  }
  // Held cities make the offices of the player's advisers worth more.
  void help(Player::Bonuses& sum) const {
    if (isWar() || own().empty()) return;
    int percent = 0;
    for (const auto& [id, legion] : held_)
      if (legion == own()) percent += office * ConfigDataManager::find(ConfigData::EmperorWarConfig, id).num("type");
    if (percent > 0) addOffices(sum, world_.player, percent);
  }
  int takeReward(Row city) {
    constexpr int nothing = -1;
    constexpr int hour = 3600, longest = 12;  // hours between two times to fetch the yield: what is older is lost
    if (rewardOf(city) != WAITS) return nothing;

    int64_t& since = yieldsSince_[city.num("ID")];
    const int64_t passed = world_.now() - since;
    const int64_t hours = std::clamp<int64_t>(passed / hour, 1, longest);
    since = world_.now() - (passed < hour ? 0 : passed % hour);  // what has passed of an hour counts the next time
    rewardedAt_[city.num("ID")] = world_.now();

    for (int buff : city.cells<int>("occupyBuff")) {
      for (RewardItem item :
           EmperorCityProxy::getYields(ConfigDataManager::find(ConfigData::EmperorWarBuffConfig, buff))) {
        item.num *= hours;
        world_.player.add(item);
      }
    }
    return 0;
  }
  Json reports() const { return {{"rs", 0}, {"cityFightInfoList", reports_}}; }
  Json ranks() const {
    auto listOf = [this](const Scores& merits) {
      Json all = Json::array();
      for (const Place& place : ranked(world_, merits)) {
        all.push_back({{"rank", place.rank},
                       {"name", place.name},
                       {"capacity", powerOf(place.name)},
                       {"militaryValue", place.score}});
      }
      return all;
    };

    return {{"rs", 0},
            {"personRankList", listOf(merits_)},
            {"legionRankList", listOf(legionMerits_)},
            {"rewardState", rankReward()}};
  }
  int takeRankReward() {
    constexpr int nothing = -1;
    if (rankReward() != WAITS) return nothing;
    isRewarded_ = true;
    world_.player.add(prizes());
    return 0;
  }
  Json war() const {
    return {{"rs", 0}, {"cityStatus", status()}, {"nextStateTime", left()}, {"boughtTimes", bought_}};
  }
  Json buyEnergy(int count) {
    constexpr int noGold = -1, soldOut = -2;
    const int forSale = int(ConfigDataManager::table(ConfigData::EmperorWarResourceConfig).size());
    if (count < 1 || count > forSale) return {{"rs", soldOut}};

    std::vector<RewardItem> price, gains;
    for (int step = bought_ + 1; step <= bought_ + count; ++step) {
      Row sale = ConfigDataManager::find(ConfigData::EmperorWarResourceConfig, step);
      if (!sale) return {{"rs", soldOut}};
      price.push_back(sale.cell<RewardItem>("expend"));
      gains.push_back(sale.cell<RewardItem>("gain"));
    }

    if (!world_.player.pay(price)) return {{"rs", noGold}};
    world_.player.add(gains);
    bought_ += count;
    return {{"rs", 0}, {"boughtTimes", bought_}};
  }

  static constexpr int activity = int(ServerAction::EMPEROR_CITY);
  static constexpr int office = 5;  // percent that offices are worth more, for each grade of a city

 private:
  std::vector<RewardItem> prizes() const {
    int ranking = ConfigDataManager::find(ConfigData::EmperorWarRankConfig, 1).num("rankingID");  // its only row
    return prizesOf(ranking, placeOf(world_.player.name(), ranked(world_, merits_)).rank);
  }
  // The leader of a legion that holds a city is emperor or king until the next war is over.
  void crown() {
    constexpr std::pair<int, int> titles[] = {{15, 7}, {14, 8}, {13, 9}};  // by the city that the legion holds
    if (!world_.cast.leadsLegion()) return;
    for (auto [city, title] : titles) {
      if (heldBy(ConfigDataManager::find(ConfigData::EmperorWarConfig, city)) == own())
        honour(world_, title, nextOpening(world_, activity) + durationOf(world_, activity) - world_.now());
    }
  }
  int status(Row city) const { return !isWar() && !heldBy(city).empty() ? int(EmperorCityInfo::HELD) : status(); }
  std::string heldBy(Row city) const { return lookUpOrEmpty(held_, city.num("ID")); }
  // The camps before a city that the player's legion holds. Each helps those who fight for the city, and lets them
  // occupy it faster.
  std::vector<Row> campsOf(Row city) const {
    constexpr int firstTown = 13, camps = 4;  // before each town
    std::vector<Row> all;
    for (int i = 1; city.num("ID") >= firstTown && i <= camps; ++i)
      all.push_back(ConfigDataManager::find(ConfigData::EmperorWarConfig, (city.num("ID") - firstTown) * camps + i));
    std::erase_if(all, [this](Row camp) { return legionIn(camp) != own(); });
    return all;
  }
  Player::Bonuses supportAt(Row city) const {
    using Power = PlayerPowerDefine;
    constexpr int raise = 2000;  // a fifth
    constexpr int raised[] = {Power::POWER_hitRate, Power::POWER_dodgeRate, Power::POWER_damadd, Power::POWER_damder};
    Player::Bonuses support;
    for (Row camp : campsOf(city)) support[raised[(camp.num("ID") - 1) % 4]] += raise;
    return support;
  }
  static bool isCamp(Row city) { return city.num("type") == 1; }
  EmperorReward rewardOf(Row city) const {
    constexpr int hours[] = {22, 18, 10};  // of the day: from each on, a new reward waits
    constexpr int hour = 3600;
    constexpr int day = 24 * hour;
    if (isCamp(city) || own().empty() || isWar() || heldBy(city) != own()) return NONE;

    time_t now = time_t(world_.now());
    std::tm date = *std::localtime(&now);
    int64_t midnight = now - date.tm_hour * hour - date.tm_min * 60 - date.tm_sec;
    int64_t last = midnight - day + hours[0] * hour;  // the latest time at which there was something to fetch
    for (int at : hours) {
      if (date.tm_hour >= at) {
        last = midnight + at * hour;
        break;
      }
    }

    return lookUpOrEmpty(rewardedAt_, city.num("ID")) >= last ? TAKEN : WAITS;
  }
  EmperorReward rankReward() const {
    if (isWar() || prizes().empty()) return NONE;
    return isRewarded_ ? TAKEN : WAITS;
  }
  int64_t powerOf(const std::string& who) const {
    if (const Cast::Person* person = world_.cast.find(who)) return person->capacity;
    const Cast::Legion* legion = world_.cast.legion(who);
    return legion ? world_.cast.powerOf(*legion) : 0;
  }

  // Others fight over the imperial cities, too.
  void skirmish() {
    constexpr int pause = 12, cities = 15;
    if (!isWar()) return;
    next_ = world_.after(pause, [this] { skirmish(); });
    if (world_.isCatchingUp()) return;

    std::vector<const Cast::Person*> fighters;
    for (const Cast::Person& person : world_.cast.others())
      if (person.legion) fighters.push_back(&person);
    ++turn_;
    const Cast::Person& attacker = *fighters[size_t(turn_ * 5) % fighters.size()];
    int id = 1 + turn_ % cities;
    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, id);
    std::string enemy = legionIn(city);
    auto defenders = world_.cast.othersOf(enemy);
    if (attacker.isIn(enemy)) return;
    if (enemy == own()) return storm(city, attacker);
    if (defenders.empty()) return;

    const Cast::Person& defender = *defenders[size_t(turn_) % defenders.size()];
    FightResult result =
        fight({.type = BattleType::emperor_city, .left = typicalArmy(attacker), .right = typicalArmy(defender)});
    keepReport(world_, result);
    note(id, {attacker.name, attacker.legionName()}, {defender.name, enemy}, result.won, result.id);
  }
  // Somebody attacks a city in which the player's legion stands: first the player's teams there, then his fellows, if
  // the city was theirs before this war. Once all are beaten, the attacker's legion stands in it, and what the player's
  // legion had occupied falls back.
  void storm(Row city, const Cast::Person& attacker) {
    const int id = city.num("ID");
    for (const FightResult& result :
         meetTeams(world_, city, typicalArmy(attacker), BattleType::emperor_city, supportAt(city)))
      note(id, {world_.player.name(), own()}, {attacker.name, attacker.legionName()}, !result.won, result.id);

    if (teamsAt(world_, city, March::IMPERIAL_FIGHT).empty() && !letFellowsDefend(city, attacker)) {
      sieges_[id] = {.by = attacker.legionName(), .value = -occupied(city), .since = world_.now()};
      beaten_.erase(id);
    }
    tell(city);
  }
  // The first of the player's fellows there fights the attacker. Returns whether they still hold the city.
  bool letFellowsDefend(Row city, const Cast::Person& attacker) {
    const int id = city.num("ID");
    const auto fellows = sieges_.contains(id) ? std::vector<const Cast::Person*>() : defendersOf(city);
    if (fellows.empty()) return false;
    FightResult result = fight(
        {.type = BattleType::emperor_city, .left = typicalArmy(attacker), .right = typicalArmy(*fellows.front())});
    keepReport(world_, result);
    note(id, {attacker.name, attacker.legionName()}, {fellows.front()->name, own()}, result.won, result.id);
    if (result.won) beaten_[id].insert(fellows.front()->name);
    return !result.won || fellows.size() > 1;
  }
  struct Side {
    std::string name, legion;
  };
  void note(int id, const Side& by, const Side& enemy, bool won, int64_t battle) {
    constexpr int forVictory = 120, forFight = 40;  // merits
    constexpr size_t most = 40;
    merits_[by.name] += won ? forVictory : forFight;
    legionMerits_[by.legion] += won ? forVictory : forFight;

    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, id);
    reports_.push_back({{"battleId", battle},
                        {"result", int(won)},
                        {"fightTime", world_.now()},
                        {"positionName", std::string(city.text("cityName"))},
                        {"ourSideName", by.name},
                        {"enemyName", enemy.name},
                        {"legionName", enemy.legion}});
    if (reports_.size() > most) reports_.erase(0);
  }
  bool isWar() const { return until_ > world_.now(); }
  int status() const { return isWar() ? EmperorCityInfo::AT_WAR : EmperorCityInfo::PEACE; }
  int64_t left() const {
    return std::max<int64_t>(1, (isWar() ? until_ : nextOpening(world_, activity)) - world_.now());
  }
  std::string own() const { return world_.player.legionName(); }
  bool mayFight(Row city) const {
    return world_.player.attr(PlayerPowerDefine::POWER_level) >= city.num("playerLevel") &&
           world_.player.info.value("legionLevel", 0) >= city.num("legionLevel");
  }
  // The legion that stands in a city now; heldBy() has the one that has held it since the last war.
  std::string legionIn(Row city) const {
    if (const Siege* siege = lookUp(sieges_, city.num("ID"))) return siege->by;
    if (std::string legion = heldBy(city); !legion.empty()) return legion;
    constexpr int firstTown = 13;  // camps have lower numbers; the first legion of the cast gets the first town
    int id = city.num("ID");
    const auto legions = world_.cast.great();
    return legions[size_t(id < firstTown ? id : id - firstTown) % legions.size()]->name;
  }
  // The strongest stays in the town, and the others share the camps before it. A defender who was beaten is gone.
  std::vector<const Cast::Person*> defendersOf(Row city) const {
    constexpr size_t camps = 4, most = 2;
    const int id = city.num("ID");
    const size_t first = isCamp(city) ? 1 + size_t(id) % (camps - 1) : 0;
    auto members = world_.cast.othersOf(legionIn(city));
    const std::set<std::string>& beaten = lookUpOrEmpty(beaten_, id);
    std::vector<const Cast::Person*> there;
    for (size_t i = first; i < members.size() && i < first + most * camps; i += camps)
      if (!beaten.contains(members[i]->name)) there.push_back(members[i]);
    return there;
  }
  // How far the legion that stands in a city has occupied it; below 0: what others had there falls back first.
  int64_t occupied(Row city) const {
    const int whole = city.num("occupyNum");
    // A city that nobody has held since the last war begins this one a third occupied.
    Siege now{.value = heldBy(city).empty() ? whole / 3 : whole, .since = began_};
    if (const Siege* siege = lookUp(sieges_, city.num("ID"))) now = *siege;
    return std::min<int64_t>(whole, now.value + speedOf(city) * (world_.now() - now.since));
  }
  int speedOf(Row city) const {
    constexpr int faster = 10;  // percent that each camp makes it faster
    constexpr int pace = 5;     // the table counts on a longer war than this world's
    const int speed = pace * city.num("integralSpeed");
    return speed + speed * faster * int(campsOf(city).size()) / 100;
  }
  void tell(Row city) const {
    if (!world_.shared.of<MapState>().isThroneWatched) return;
    Json push = contest(city);
    push.update({{"rs", 0}, {"cityId", city.num("ID")}});
    world_.pushState(CITY_CHANGED, push, "cityId");
  }
  Json contest(Row city) const {
    Json state{{"legionName", heldBy(city)},
               {"cityStatus", status(city)},
               {"nextStateTime", left()},
               {"integralSpeed", 0},
               {"occupyNum", 0}};
    if (!isWar()) return state;

    const int64_t whole = city.num("occupyNum");
    const int64_t held = occupied(city);
    int speed = held < whole ? speedOf(city) : 0;
    if (held < 0) speed = -speed;
    // The legion that stands in a city occupies it, which takes a while.
    state.update({{"legionName", held < whole ? heldBy(city) : legionIn(city)},
                  {"integralSpeed", speed},
                  {"occupyNum", std::abs(held)},
                  {"defLegionName", legionIn(city)}});

    Json defenders = Json::array();
    auto add = [&defenders](const Cast::Person& who) {
      defenders.push_back({{"headId", who.iconId}, {"name", who.name}, {"playerId", who.playerId}});
    };
    for (size_t i = teamsAt(world_, city, March::IMPERIAL_FIGHT).size(); i > 0; --i) add(world_.cast.self());
    const bool hasFellows = legionIn(city) != own() || !sieges_.contains(city.num("ID"));
    if (hasFellows)
      for (const Cast::Person* member : defendersOf(city)) add(*member);
    state["defTeamList"] = defenders;
    return state;
  }

  World& world_;
  int64_t began_ = 0;  // the war, or the peace after it
  int64_t until_ = 0;  // when the war ends; 0: there is peace
  // A legion that has come to stand in a city in this war, and how far the city was occupied then.
  struct Siege {
    std::string by = {};
    int64_t value = 0, since = 0;
  };
  std::map<int, Siege> sieges_;
  std::map<int, std::set<std::string>> beaten_;  // defenders who were beaten, by city
  std::map<int, std::string> held_;              // the legion that has held each city since the last war
  std::map<int, int64_t> yieldsSince_;           // since when each city's yield waits for the player
  std::map<int, int64_t> rewardedAt_;            // when the player has fetched his reward, by city
  Scores merits_, legionMerits_;
  Json reports_ = Json::array();
  bool isRewarded_ = false;
  int bought_ = 0, turn_ = 0;
  int next_ = 0;  // the event of the next skirmish
};

}  // namespace

void addEmperorCityRules(World& world) {
  auto cities = std::make_shared<EmperorCities>(world);
  world.onActivity[EmperorCities::activity].push_back([cities](bool isOpen) { cities->onWar(isOpen); });
  world.onLegionRenamed.push_back(
      [cities](const std::string& from, const std::string& to) { cities->renameLegion(from, to); });
  world.onLegionLeft.push_back(
      [cities](const std::string& legion, bool isGone) { cities->leaveLegion(legion, isGone); });
  world.player.onRenamed.push_back(
      [cities](const std::string& from, const std::string& to) { cities->renamePlayer(from, to); });
  world.player.sources.push_back([cities](Player::Bonuses& sum) { cities->help(sum); });

  MapState& map = world.shared.of<MapState>();
  map.goals.push_back([cities](WorldTile at, MarchGoal& goal) { return cities->findGoal(at, goal); });
  map.tiles.push_back([cities] { return cities->tiles(); });

  world.on(GET_CITY, [cities](const Json& request) {
    constexpr int unknown = -1;
    Row city = ConfigDataManager::find(ConfigData::EmperorWarConfig, request["cityId"].get<int>());
    return city ? cities->look(city) : Json{{"rs", unknown}};
  });
  world.on(GET_CITIES, [cities](const Json&) { return cities->list(); });
  world.on(GET_REPORTS, [cities](const Json&) { return cities->reports(); });
  world.on(GET_RANKS, [cities](const Json&) { return cities->ranks(); });
  world.on(TAKE_CITY_REWARD, [cities](const Json& request) {
    int id = request["cityId"];
    return Json{{"rs", cities->takeReward(ConfigDataManager::find(ConfigData::EmperorWarConfig, id))}};
  });
  world.on(TAKE_RANK_REWARD, [cities](const Json&) { return Json{{"rs", cities->takeRankReward()}}; });
  world.on(GET_WAR_STATE, [cities](const Json&) { return cities->war(); });
  world.on(BUY_ENERGY, [cities](const Json& request) { return cities->buyEnergy(request["buyCount"]); });
}
