// The player's teams on the road: they arrive, fight, gather and come home, whether he looks or not. And those who come
// to rob his city.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/world/road_proxy.h"
#include "game/world_layout.h"
#include "platform/core/clock.h"
#include "server/march_goal.h"
#include "server/modules/army/men.h"
#include "server/modules/army/power.h"
#include "server/modules/army/teams.h"
#include "server/modules/army/way.h"
#include "server/modules/social/mail.h"
#include "server/modules/social/reports.h"
#include "server/modules/world/cities.h"
#include "server/modules/world/own_line.h"

namespace {

using Power = PlayerPowerDefine;

constexpr PlayerPart ATTACKS{"infos"};  // on the player's city

using enum MarchProxy::Command;

constexpr int kProsperityLost = 15;  // how much prosperity a beaten city loses

constexpr int kLootKinds[] = {Power::POWER_tael, Power::POWER_iron, Power::POWER_wood, Power::POWER_stones,
                              Power::POWER_food};

// The guards of a place, as strong as the map tells.
Army guards(int64_t power) {
  constexpr int head = 105;
  return typicalArmy({.playerId = "0", .name = "守军", .iconId = head, .capacity = power});
}

}  // namespace

MarchGoal goalAt(World& world, WorldTile at) {
  auto [x, y] = at;
  MarchGoal standing;
  for (const auto& goal : world.shared.of<MapState>().goals)
    if (goal(at, standing)) return standing;

  if (const Cast::Person* who = world.cast.at(at)) {
    return {.type = MarchTarget::PLAYER,
            .name = who->name,
            .level = who->level,
            .fightType = BattleType::world_def,
            .guards = typicalArmy(*who),
            .who = who};
  }

  WorldLayout::Res place = WorldLayout::getTileByPos(x, y);
  if (!place || WorldLayout::isLockPos(x, y)) return {};

  Row point = place.config();
  Row byLevel = ConfigDataManager::findInRange(ConfigData::FightBranchConfig, "levelInterval", place.level);
  return {.type = MarchTarget::RESOURCE,
          .name = std::string(point.text("name")),
          .level = place.level,
          .fightType = BattleType::world,
          .fightSubtype = byLevel.num("subType"),
          .guards = guards(point.num("fitCombat")),
          .richness = standing.richness};  // told also of a point that nobody holds
}

namespace {

bool isFellow(const Player& player, const Cast::Person* who) { return who && who->isIn(player.legionName()); }

// Such a team stays where it is until somebody calls it home.
bool standsBy(March type) { return type >= March::HELP_OTHER; }

int64_t idOf(const Json& request) { return request["id"]; }

class Marches {
 public:
  explicit Marches(World& world) : world_(world), player_(world.player) {
    for (Json& team : teams()) {
      lastId_ = std::max<int64_t>(lastId_, team["id"]);
      awaitArrival(team);
    }
    for (const Json& attack : std::exchange(player_.part(ATTACKS), Json::array())) {
      lastId_ = std::max<int64_t>(lastId_, attack["key"]);
      expect(attack);
    }
    if (attacks_.empty()) planAttack(usualPause);
  }

  Json teamsNow() {
    for (Json& team : teams()) {
      settle(team);
      if (!team.contains("capacity")) countMen(player_, team);  // the player's file leaves it out
    }
    return teams();
  }

  Json attacksNow() const {
    Json all = Json::array();
    for (auto [lands, attack] : attacks_) {
      attack["time"] = lands - world_.now();
      all.push_back(attack);
    }
    return all;
  }

  // How often the player's city was attacked while he was away.
  int suffered() const { return suffered_; }
  void forgetSuffered() { suffered_ = 0; }

  int timeTo(WorldTile at, MarchTarget what, const Json& slots = Json::array()) const {
    int seconds = marchSeconds(player_, at, what == MarchTarget::REBELS ? MarchingType::Rebels : MarchingType::World);
    for (const Json& slot : slots) {
      if (slot["post"] == TeamSlot::ADVISER)
        return ConsigliereProxy::getMarchTime(seconds, slot["typeid"], slot.value("adviserLv", 0));
    }
    return seconds;
  }

  // Returns 0 or a refusal. Soldiers who are sent off are no longer in the city. `isForced`: the player wants to use an
  // item that opens a city under a truce.
  int send(const Json& slots, int x, int y, March type, bool isForced = false) {
    constexpr int nobody = -1, noEnergy = -2, tooMany = -3, notThere = -4, noWay = -5, noFood = -6, tooWeak = -7;
    auto isOwn = [](const Json& team) { return team["type"] != int(March::HELP_ME); };
    if (std::ranges::count_if(teams(), isOwn) >= player_.vip().num("troopCount")) return tooMany;
    if (WorldTile{x, y} == player_.home()) return notThere;

    std::map<int, int64_t> kinds;  // a kind may stand at several posts
    int64_t food = 0;
    for (const Json& slot : slots) {
      int num = slot["num"];
      if (slot["post"] > Team::POSTS || num <= 0) continue;
      kinds[slot["typeid"]] += num;
      Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, slot["typeid"].get<int>());
      food += int64_t(kind.num("worldneed")) * num;
    }
    food += food * player_.attr(UntoldPower::MARCH_FOOD) / 100;

    std::vector<RewardItem> men;
    for (auto [typeId, num] : kinds) men.push_back({GamePowerConfig::Soldier, typeId, num});
    if (men.empty() || !player_.has(men)) return nobody;
    if (player_.attr(Power::POWER_crusadeEnergy) < 1) return noEnergy;

    MarchGoal goal = goalAt(world_, {x, y});
    bool isAttack = type == March::ATTACK;
    bool canAttack = goal.type != MarchTarget::EMPTY && !isFellow(player_, goal.who);
    bool canHelp = goal.type == MarchTarget::PLAYER && isFellow(player_, goal.who);
    if (!(isAttack ? canAttack : canHelp)) return notThere;

    Json team{{"type", int(type)}, {"fightInfos", slots}};
    countMen(player_, team);
    if (isAttack && team["capacity"] < goal.leastPower) return tooWeak;

    constexpr MarchTarget costFood[] = {MarchTarget::PLAYER, MarchTarget::RESOURCE, MarchTarget::REBELS};
    if (!isAttack || std::ranges::count(costFood, goal.type) == 0) food = 0;
    if (player_.attr(Power::POWER_food) < food) return noFood;
    if (isAttack && !payForWay(world_, {x, y}, Passes::ARMY, isForced)) return noWay;

    if (isAttack && goal.who) endProtection(world_);
    // A team that attacks a town isn't offered again (TeamProxy::isPve).
    if (isAttack && goal.type != MarchTarget::TOWN_PVE) keepTeam(player_, SavedTeam::PVE, slots);
    player_.add(Power::POWER_crusadeEnergy, -1);
    player_.take({{GamePowerConfig::Resource, Power::POWER_food, food}});
    player_.take(men);

    team.update({{"id", ++lastId_},
                 {"targetType", int(goal.type)},
                 {"x", x},
                 {"y", y},
                 {"startx", player_.home().x},
                 {"starty", player_.home().y},
                 {"name", goal.name},
                 {"level", goal.level},
                 {"totalTime", timeTo({x, y}, goal.type, slots)},
                 {"alreadyTime", 0}});
    teams().push_back(team);
    onChanged(teams().back());
    return 0;
  }

  // Ends a march at once for gold; or calls a team home from where it stands.
  int finish(int64_t id) {
    constexpr int unknown = -1, noGold = -2, minute = 60;
    Json* team = find(id);
    if (!team) return unknown;
    settle(*team);

    March type = (*team)["type"];
    if (type == March::HELP_ME) {
      end(id);
      return 0;
    }
    if (type != March::ATTACK && type != March::RETURN && type != March::GO_HELP) {
      goHome(*team);
      return 0;
    }

    int left = (*team)["totalTime"].get<int>() - (*team)["alreadyTime"].get<int>();
    if (!player_.payGold((left + minute - 1) / minute)) return noGold;
    world_.cancel(events_[id]);
    world_.after(0, [this, id] { arrive(id); });
    return 0;
  }

  // Turns a team round where it is: its way home is as long as the way that it has come.
  int retreat(int64_t id) {
    constexpr int tooLate = -1;
    Json* team = find(id);
    if (!team || ((*team)["type"] != int(March::ATTACK) && (*team)["type"] != int(March::GO_HELP))) return tooLate;

    settle(*team);
    int whole = (*team)["totalTime"];
    int way = (*team)["alreadyTime"];
    goHome(*team, whole, whole - way);
    return 0;
  }

  void endImperialWar() {
    for (Json& team : teams())
      if (team["type"] == int(March::IMPERIAL_FIGHT)) goHome(team);
  }

  // When the player leaves his legion, his teams leave its towns, cities and members, and its teams leave his city.
  void leaveLegion() {
    std::vector<int64_t> ids;
    for (const Json& team : teams()) ids.push_back(team["id"]);
    for (int64_t id : ids) {
      const March type = (*find(id))["type"];
      if (type == March::GO_HELP) retreat(id);
      if (standsBy(type)) finish(id);
    }
  }

  // The city has moved: attacks that are on their way don't find it, and the teams' ways begin or end at the new place.
  void moveHome(WorldTile from) {
    const bool wasAttacked = !attacks_.empty();
    attacks_.clear();
    if (wasAttacked) planAttack(usualPause);

    for (Json& team : teams()) {
      settle(team);
      for (auto [x, y] : {std::pair{"x", "y"}, std::pair{"startx", "starty"}}) {
        if (team[x] != from.x || team[y] != from.y) continue;
        team[x] = player_.home().x;
        team[y] = player_.home().y;
      }
      onChanged(team);
    }
  }

  int64_t defender = 0;  // the id of the guest's team that defends the city; 0: none does

 private:
  Json& teams() { return player_.part(MARCHES); }
  Json* find(int64_t id) { return teams().lookUp("id", id); }

  // How fast a team gathers. The client is told whole units a second.
  double speedOf(const Json& team) const {
    auto exact = speeds_.find(team["id"]);
    return exact == speeds_.end() ? std::max(1.0, team["product"].get<double>()) : exact->second;
  }

  // Brings `alreadyTime` up to now. It counts the seconds on the way, and `totalTime` those of the whole way. Of a team
  // that gathers, they count what it has gathered and what it came for.
  void settle(Json& team) {
    int64_t id = team["id"];
    int64_t passed = world_.now() - since_[id];
    if (team["type"] == int(March::GATHER)) passed = int64_t(double(passed) * speedOf(team));
    team["alreadyTime"] = std::min(team["totalTime"].get<int64_t>(), team["alreadyTime"].get<int64_t>() + passed);
    since_[id] = world_.now();
  }

  void awaitArrival(Json& team) {
    int64_t id = team["id"];
    int64_t left = team["totalTime"].get<int64_t>() - team["alreadyTime"].get<int64_t>();
    since_[id] = world_.now();
    world_.cancel(events_[id]);
    March type = team["type"];
    if (standsBy(type)) return;
    if (type == March::GATHER) left = int64_t(std::ceil(double(left) / speedOf(team)));
    events_[id] = world_.after(left, [this, id] { arrive(id); });
  }

  // The team has changed: its time runs from now on, and the client hears of it.
  void onChanged(Json& team) {
    awaitArrival(team);
    world_.push(TEAM_CHANGED, {{"rs", 0}, {"taskTeamInfo", team}});
    if (isOnRoad(team)) {
      world_.push(RoadProxy::MARCH_CHANGED, {{"type", kLineChanged}, {"teamInfo", ownLine(player_, team)}});
    } else {
      tellGone(team["id"]);
    }
  }

  void tellGone(int64_t id) {
    world_.push(RoadProxy::MARCH_CHANGED, {{"type", kLineGone}, {"teamInfo", {{"teamId", id}}}});
  }

  void arrive(int64_t id) {
    Json* found = find(id);
    if (!found) return;
    Json& team = *found;
    switch (March(team["type"].get<int>())) {
      case March::ATTACK:
        return attack(team);
      case March::GO_HELP:
        team["type"] = int(March::HELP_OTHER);
        player_.did(Player::GARRISON);
        return onChanged(team);
      case March::GATHER:
        settle(team);
        return goHome(team);
      default:
        return comeHome(team);
    }
  }

  void attack(Json& team) {
    int x = team["x"];
    int y = team["y"];
    MarchGoal goal = goalAt(world_, {x, y});
    if (isFellow(player_, goal.who)) return goHome(team);  // they were in different legions when the team set out

    if (goal.type == MarchTarget::IMPERIAL_PVP) player_.did(Player::FIGHT_FOR_THRONE);
    if (goal.type == MarchTarget::PLAYER) player_.did(Player::ATTACK_CITY);
    if (goal.type == MarchTarget::EMPTY)  // rebels whom others have killed meanwhile, or whose raid is over
      mailNews(world_, "无功而返", "部队到达时，" + team["name"].get<std::string>() + "已经离去。");
    if (goal.guards.troops.empty()) return goal.stays ? stay(team, *goal.stays) : goHome(team);

    bool isCity = goal.type == MarchTarget::PLAYER;
    Army own = armyOfTeam(player_, team);
    for (auto [attribute, value] : goal.support) own.bonuses[attribute] += value;
    FightResult result =
        fight({.type = goal.fightType, .subtype = goal.fightSubtype, .left = own, .right = goal.guards});

    for (const SoldierLoss& loss : result.lost) {
      bury(player_, team, loss);
      player_.wounded[loss.typeId] += loss.wounded;
    }
    keepReport(world_, result);

    std::vector<RewardItem> gains;
    if (goal.onFought) gains = goal.onFought(result);
    if (result.won) player_.did(Player::WIN_ON_MAP);
    if (isCity && result.won) {
      // Of each kind, 1000 for each level of the lord, or as much as the team can carry.
      const int64_t most = 1000 * goal.level;
      const int64_t room = team["load"].get<int64_t>() / int(std::size(kLootKinds));
      const int64_t each = std::min(most, room);
      for (int id : kLootKinds) gains.push_back({GamePowerConfig::Resource, id, each});
    }

    reportFight(world_, {.at = {x, y},
                         .goal = goal,
                         .attacker = own,
                         .defender = goal.guards,
                         .result = &result,
                         .gains = gains,
                         .boomLost = isCity && result.won ? kProsperityLost : 0,
                         .honour = goal.who ? gainHonour(*goal.who, result.won) : 0});

    if (!gains.empty()) loot_[team["id"]] = gains;
    if (!result.won) return goHome(team);
    if (goal.stays && !goalAt(world_, {x, y}).guards.troops.empty()) return attack(team);  // attacks the next defender
    if (goal.stays) return stay(team, *goal.stays);
    if (goal.type == MarchTarget::TOWN_PVE) player_.did(Player::TAKE_TOWN);
    if (goal.type != MarchTarget::RESOURCE) return goHome(team);

    Row point = WorldLayout::getTileByPos(x, y).config();
    player_.did(Player::TAKE_POINT);
    player_.add(Power::POWER_ResLevel, std::max<int64_t>(0, goal.level - player_.attr(Power::POWER_ResLevel)));

    team["type"] = int(March::GATHER);
    const double speed = gatheringSpeed(player_, point, goal.richness);
    speeds_[team["id"]] = speed;
    team["product"] = int(speed);
    team["totalTime"] = std::min<int64_t>(team["load"], INT32_MAX);  // the message has room for no more
    team["alreadyTime"] = 0;
    onChanged(team);
  }

  // A victory over another lord brings as much honour as he has levels; a defeat costs a quarter of that.
  int64_t gainHonour(const Cast::Person& who, bool hasWon) {
    constexpr int quarter = 4;
    int64_t honour = hasWon ? who.level : -std::min<int64_t>(who.level / quarter, player_.attr(Power::POWER_honour));
    player_.add(Power::POWER_honour, honour);
    return honour;
  }
  void stay(Json& team, March as) {
    team["type"] = int(as);
    team["totalTime"] = team["alreadyTime"] = 0;
    onChanged(team);
  }
  // An attack on the player's city: it lands when its time is over, and turns back if by then the city is protected, or
  // the player is in the attacker's legion.
  void expect(const Json& attack) {
    int64_t seconds = attack["time"];
    attacks_.emplace(world_.now() + seconds, attack);
    world_.after(seconds, [this, key = attack["key"].get<int64_t>()] { land(key); });
  }

  void land(int64_t key) {
    auto found = std::ranges::find_if(attacks_, [key](const auto& entry) { return entry.second["key"] == key; });
    if (found == attacks_.end()) return;  // the city has moved since
    Json attack = attacks_.extract(found).mapped();
    world_.push(ATTACK_ENDED, {{"rs", 0}, {"key", key}});

    lastRobber_ = attack["name"];
    const Cast::Person* who = world_.cast.find(lastRobber_);
    if (isProtected(world_) || isFellow(player_, who)) who = nullptr;
    if (who && world_.isAway()) ++suffered_;
    planAttack(who && raid(*who) ? pauseAfterRobbery : usualPause);
  }

  static constexpr int64_t usualPause = 4 * 3600, pauseAfterRobbery = 8 * 3600;  // in seconds

  // The next robber sets out after the pause. A player who is away is attacked only once, and nobody finds a city in
  // disguise.
  void planAttack(int64_t pause) {
    world_.after(pause, [this] {
      const bool isCitySafe = isProtected(world_) || guiseNow(player_, DISGUISES) || (world_.isAway() && suffered_ > 0);
      const Cast::Person* who = isCitySafe ? nullptr : nextRobber();
      if (!who) return planAttack(usualPause);
      if (!isWarned_ && defenders().troops.empty()) {
        warn();
        return planAttack(usualPause);
      }

      const WorldTile home = player_.home();
      Json attack = who->as({"name", "level", "iconId", "playerId"});
      attack.update({{"key", ++lastId_}, {"id", 0}, {"x", home.x}, {"y", home.y}});
      attack["time"] = attack["totalTime"] = marchSeconds(who->city, home);
      expect(attack);
      world_.push(ATTACKS_CHANGED, {{"infos", Json::array({attack})}});
    });
  }

  Army defenders() const { return playersArmy(world_, keptTeam(player_, SavedTeam::DEFENCE)); }
  // A player who has nobody to defend his city is told so once, before anybody robs it.
  void warn() {
    isWarned_ = true;
    mailNews(world_, "城中无人驻守",
             "主公，城中无人驻守，若有敌军来犯，资源必遭掠夺。请点击“部队”，为守护主城布阵，再点“保存”。");
  }

  // The strongest of the others whom the player's best team can beat, but not the same one twice.
  const Cast::Person* nextRobber() const {
    constexpr int percent = 90;  // of the player's strength
    int64_t strength = player_.attr(Power::POWER_highestCapacity) * percent / 100;
    for (const Cast::Person* who : world_.cast.byPower())
      if (who->capacity <= strength && !isFellow(player_, who) && who->name != lastRobber_) return who;
    return nullptr;
  }

  // The guest whom the player chose meets the robbers first. Behind him they meet the player's own team for the
  // defence. Returns true if they get past both, and rob the city.
  bool raid(const Cast::Person& who) {
    constexpr int mostPercent = 5;
    Army attacker = typicalArmy(who);

    if (Json* guest = find(defender); guest && (*guest)["type"] == int(March::HELP_ME)) {
      FightResult result = defend(who, attacker, armyOfTeam(player_, *guest));
      for (const SoldierLoss& loss : result.lostRight) bury(player_, *guest, loss);
      if ((*guest)["soldierNum"] > 0) {
        onChanged(*guest);
      } else {
        end(defender);
      }
      if (!result.won) return false;
      attacker.troops = result.left;
    }

    Army own = defenders();
    int64_t safe = player_.attr(Power::POWER_warehouse_Yield);
    std::vector<RewardItem> loot;
    for (int id : kLootKinds) {
      int64_t held = player_.attr(id);
      int64_t lost = std::min(std::max<int64_t>(0, held - safe), held * mostPercent / 100);
      loot.push_back({GamePowerConfig::Resource, id, -lost});
    }

    FightResult result = defend(who, attacker, own, loot);
    player_.lose(result.lostRight);
    if (result.won) player_.book(loot);
    return result.won;
  }

  // A fight in the city, with its report. `loot` is lost with the fight.
  FightResult defend(const Cast::Person& who, const Army& attacker, const Army& defenders,
                     const std::vector<RewardItem>& loot = {}) {
    FightResult result{.won = true, .left = attacker.troops};  // nobody defends the city
    if (!defenders.troops.empty()) {
      result = fight({.type = BattleType::world_def, .left = attacker, .right = defenders});
      keepReport(world_, result);
    }

    const int64_t honour = defenders.troops.empty() ? 0 : gainHonour(who, !result.won);
    int64_t boom = player_.attr(Power::POWER_boom);
    int64_t boomLost = result.won && !loot.empty() ? std::min<int64_t>(kProsperityLost, boom) : 0;
    player_.add(Power::POWER_boom, -boomLost);

    reportFight(world_, {.role = Fought::DEFENCE,
                         .at = player_.home(),
                         .goal = {.type = MarchTarget::PLAYER, .name = who.name, .level = who.level, .who = &who},
                         .attacker = attacker,
                         .defender = defenders,
                         .result = &result,
                         .gains = result.won ? loot : std::vector<RewardItem>(),
                         .boomLost = int(boomLost),
                         .honour = honour});
    return result;
  }

  // `whole`: the time of the whole way home; 0 for a team that stands at its goal. `passed`: how much of that is over.
  void goHome(Json& team, int whole = 0, int passed = 0) {
    if (team["type"] == int(March::GATHER)) {
      int type = WorldLayout::getTileByPos(team["x"], team["y"]).restype;
      int resource = Power::POWER_tael + std::max(1, type) - 1;  // type 1 yields silver, the others what follows it
      RewardItem gathered{GamePowerConfig::Resource, resource, team["alreadyTime"]};
      loot_[team["id"]] = {gathered};
      if (gathered.num > 0) {
        player_.did(Player::GATHER);
        player_.did(Player::HAUL, gathered.typeid_, gathered.num);
        reportGathering(world_, {team["x"], team["y"]}, gathered);
      }
    }

    team["type"] = int(March::RETURN);
    std::swap(team["x"], team["startx"]);
    std::swap(team["y"], team["starty"]);
    team["totalTime"] =
        whole > 0 ? whole : timeTo({team["startx"], team["starty"]}, team["targetType"], team["fightInfos"]);
    team["alreadyTime"] = passed;
    onChanged(team);
  }

  void comeHome(const Json& team) {
    int64_t id = team["id"];
    for (const Json& slot : team["fightInfos"])
      if (slot["post"] <= Team::POSTS) player_.book({{GamePowerConfig::Soldier, slot["typeid"], slot["num"]}});
    if (auto loot = loot_.extract(id)) player_.add(loot.mapped());
    end(id);
  }

  void end(int64_t id) {
    speeds_.erase(id);
    if (const Json* team = find(id)) teams().erase(team);
    world_.push(TEAM_GONE, {{"rs", 0}, {"id", id}});
    tellGone(id);
  }

  World& world_;
  Player& player_;
  int64_t lastId_ = 0;
  int suffered_ = 0;
  // By the teams' ids:
  std::map<int64_t, int> events_;                    // a team's arrival, by its number in World::after
  std::map<int64_t, int64_t> since_;                 // when `alreadyTime` was last brought up to date
  std::map<int64_t, double> speeds_;                 // how fast it gathers
  std::map<int64_t, std::vector<RewardItem>> loot_;  // what it brings home

  std::multimap<int64_t, Json> attacks_;  // attacks on the player's city, by the moment when they land
  std::string lastRobber_;
  bool isWarned_ = false;
};

}  // namespace

void addMarchRules(World& world) {
  auto marches = std::make_shared<Marches>(world);

  world.atLogin[MARCHES] = [marches] { return marches->teamsNow(); };
  world.atLogin[ATTACKS] = [marches] { return marches->attacksNow(); };
  world.atLogin["attackTimes"] = [marches] { return marches->suffered(); };
  // A login tells of the attacks since the last one, so they are forgotten after it.
  world.beforeLogin.push_back([&world, marches] { world.after(0, [marches] { marches->forgetSuffered(); }); });

  world.onLegionLeft.push_back([marches](const std::string&, bool) { marches->leaveLegion(); });
  world.onMoved.push_back([marches](WorldTile from) { marches->moveHome(from); });

  world.on(ATTACK_OR_GATHER, [=](const Json& r) {
    return result(marches->send(r["team"], r["x"], r["y"], March::ATTACK, r["force"] == 1));
  });
  world.onActivity[int(ServerAction::EMPEROR_CITY)].push_back([marches](bool isOpen) {
    if (!isOpen) marches->endImperialWar();
  });
  world.on(STATION, [=](const Json& r) { return result(marches->send(r["team"], r["x"], r["y"], March::GO_HELP)); });
  world.on(SPEED_UP_OR_CALL_HOME, [=](const Json& r) { return result(marches->finish(idOf(r))); });
  world.on(RETREAT, [=](const Json& r) { return Json{{"rs", marches->retreat(idOf(r))}, {"id", r["id"]}}; });

  world.on(ASK_MARCH_TIME, [=, &world](const Json& r) {
    WorldTile at{r["x"], r["y"]};
    return Json{{"rs", 0}, {"time", marches->timeTo(at, goalAt(world, at).type)}, {"x", at.x}, {"y", at.y}};
  });
  world.on(CHOOSE_DEFENDER, [=](const Json& r) {
    marches->defender = marches->defender == idOf(r) ? 0 : idOf(r);
    return result(0);
  });
  world.on(ASK_FOR_DEFENDER, [=](const Json&) { return Json{{"rs", 0}, {"id", marches->defender}}; });
}
