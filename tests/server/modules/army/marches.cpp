// The player's teams on the road: they arrive, fight, gather and come home, whether he looks or not.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/army/march_proxy.h"
#include "game/world_layout.h"
#include "server/fight.h"

namespace {

using Power = PlayerPowerDefine;

int secondsBetween(const Player& player, int x1, int y1, int x2, int y2) {
  Row march = ConfigDataManager::find(ConfigData::WorldMarchingConfig, 1);
  double way = std::hypot(double(x1) - x2, double(y1) - y2) * march.num("timeEach") + march.num("timeLimit");
  return int(std::ceil(std::floor(way) / (1 + double(player.attr(Power::NOR_POWER_speedRate)) / 10000)));
}

// Who guards a resource point.
Army guards(const WorldLayout::Res& place) {
  constexpr int weakest = 1001, eachLevel = 25;
  Army army{.name = "守军"};
  for (int post = 1; post <= 3; ++post) army.troops.push_back({post, weakest + post - 1, place.level * eachLevel});
  return army;
}

// Numbers of 64 bits come as texts.
int64_t idOf(const Json& request) { return std::stoll(request["id"].get<std::string>()); }

// What can be told of a team from afar: its men, and their fighting power.
void countMen(Json& team) {
  int64_t men = 0, capacity = 0;
  for (const Json& slot : team["fightInfos"]) {
    if (slot["post"] > Team::POSTS) continue;
    Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, slot["typeid"].get<int>());
    int64_t num = slot["num"];
    men += num;
    capacity += num * (kind.num("hpmax") / 10 + kind.num("atk") / 2);
  }
  team["soldierNum"] = men;
  team["capacity"] = capacity;
  if (!team.contains("maxSoldierNum")) team["maxSoldierNum"] = men;
}

class Marches {
 public:
  explicit Marches(World& world) : world_(world), player_(world.player) {
    for (Json& team : teams()) {
      lastId_ = std::max<int64_t>(lastId_, team["id"]);
      if (!team.contains("capacity")) countMen(team);
      wait(team);
    }
  }

  void writeTo(Json& snapshot) {
    for (Json& team : teams()) settle(team);
    snapshot["list"] = teams();
  }

  int timeTo(int x, int y) const {
    return secondsBetween(player_, player_.info["worldTileX"], player_.info["worldTileY"], x, y);
  }

  // 0 or a refusal. Whoever is sent off is no longer in the city.
  int send(const Json& slots, int x, int y, March type) {
    constexpr int nobody = -1, noEnergy = -2;
    std::vector<RewardItem> men;
    int64_t load = 0;
    for (const Json& slot : slots) {
      if (slot["post"] > Team::POSTS) continue;
      int num = slot["num"];
      men.push_back({GamePowerConfig::Soldier, slot["typeid"], num});
      load += int64_t(ConfigDataManager::find(ConfigData::ArmKindsConfig, slot["typeid"].get<int>()).num("load")) * num;
    }
    if (men.empty() || !player_.has(men)) return nobody;
    if (!player_.pay({{GamePowerConfig::Resource, Power::POWER_crusadeEnergy, 1}})) return noEnergy;
    player_.take(men);
    WorldLayout::Res place = WorldLayout::getTileByPos(x, y);
    Row point = ConfigDataManager::find(ConfigData::ResourcePointConfig, place.resPointId());
    Json team{{"id", ++lastId_},
              {"type", int(type)},
              {"targetType", int(place ? MarchTarget::RESOURCE : MarchTarget::PLAYER)},
              {"x", x},
              {"y", y},
              {"startx", player_.info["worldTileX"]},
              {"starty", player_.info["worldTileY"]},
              {"name", place ? std::string(point.text("name")) : "主城"},
              {"level", place ? place.level : -1},
              {"totalTime", timeTo(x, y)},
              {"alreadyTime", 0},
              {"load", load},
              {"fightInfos", slots}};
    countMen(team);
    teams().push_back(team);
    tell(teams().back());
    return 0;
  }

  // At once for gold; or home from where it stands.
  int finish(int64_t id) {
    constexpr int unknown = -1, noGold = -2, minute = 60;
    Json* team = find(id);
    if (!team) return unknown;
    settle(*team);
    March type = (*team)["type"];
    if (type == March::HELP_ME) return end(id), 0;
    if (type != March::ATTACK && type != March::RETURN && type != March::GO_HELP) return goHome(*team), 0;
    int left = (*team)["totalTime"].get<int>() - (*team)["alreadyTime"].get<int>();
    if (!player_.payGold((left + minute - 1) / minute)) return noGold;
    world_.cancel(events_[id]);
    world_.after(0, [this, id] { arrive(id); });
    return 0;
  }

  int retreat(int64_t id) {
    constexpr int tooLate = -1;
    Json* team = find(id);
    if (!team || (*team)["type"] == int(March::RETURN)) return tooLate;
    settle(*team);
    int way = (*team)["alreadyTime"];
    goHome(*team, way);
    return 0;
  }

  int64_t defender = 0;

 private:
  Json& teams() { return player_.part("list"); }
  Json* find(int64_t id) {
    for (Json& team : teams())
      if (team["id"] == id) return &team;
    return nullptr;
  }

  // Brings what has passed of its time up to now.
  void settle(Json& team) {
    int64_t id = team["id"], passed = world_.now() - since_[id];
    if (team["type"] == int(March::GATHER)) passed *= team["product"].get<int64_t>();
    team["alreadyTime"] = std::min(team["totalTime"].get<int64_t>(), team["alreadyTime"].get<int64_t>() + passed);
    since_[id] = world_.now();
  }
  void wait(Json& team) {
    int64_t id = team["id"], left = team["totalTime"].get<int64_t>() - team["alreadyTime"].get<int64_t>();
    since_[id] = world_.now();
    world_.cancel(events_[id]);
    March type = team["type"];
    if (type == March::HELP_ME || type == March::HELP_OTHER) return;
    if (type == March::GATHER) left /= std::max<int64_t>(1, team["product"]);
    events_[id] = world_.after(left, [this, id] { arrive(id); });
  }
  void tell(Json& team) {
    wait(team);
    world_.push(80104, {{"rs", 0}, {"taskTeamInfo", team}});
  }

  void arrive(int64_t id) {
    Json* found = find(id);
    if (!found) return;
    Json& team = *found;
    switch (March(team["type"].get<int>())) {
      case March::ATTACK:
        return team["targetType"] == int(MarchTarget::RESOURCE) ? attack(team) : goHome(team);
      case March::GO_HELP:
        team["type"] = int(March::HELP_OTHER);
        return tell(team);
      case March::GATHER:
        settle(team);
        return goHome(team);
      default:
        return comeHome(team);
    }
  }

  void attack(Json& team) {
    WorldLayout::Res place = WorldLayout::getTileByPos(team["x"], team["y"]);
    Army own{.name = player_.info["name"]};
    for (const Json& slot : team["fightInfos"])
      if (slot["post"] <= Team::POSTS) own.troops.push_back({slot["post"], slot["typeid"], slot["num"]});
    FightResult result = fight({.type = BattleType::world, .subtype = 1, .left = own, .right = guards(place)});
    keepReport(world_, result);
    for (const SoldierLoss& loss : result.lost) bury(team, loss);
    if (!result.won) return goHome(team);
    Row point = ConfigDataManager::find(ConfigData::ResourcePointConfig, place.resPointId());
    team["type"] = int(March::GATHER);
    team["product"] = std::max(1, point.num("product"));
    team["totalTime"] = team["load"];
    team["alreadyTime"] = 0;
    tell(team);
  }
  void bury(Json& team, const SoldierLoss& loss) {
    int left = loss.num;
    for (Json& slot : team["fightInfos"]) {
      if (slot["typeid"] != loss.typeId) continue;
      int here = std::min(left, slot["num"].get<int>());
      slot["num"] = slot["num"].get<int>() - here;
      left -= here;
    }
    countMen(team);
    player_.wounded[loss.typeId] += loss.wounded;
  }

  void goHome(Json& team, int seconds = 0) {
    if (team["type"] == int(March::GATHER)) {
      int type = WorldLayout::getTileByPos(team["x"], team["y"]).restype;
      loot_[team["id"]] = {GamePowerConfig::Resource, 200 + std::max(1, type), team["alreadyTime"]};
    }
    team["type"] = int(March::RETURN);
    std::swap(team["x"], team["startx"]);
    std::swap(team["y"], team["starty"]);
    team["totalTime"] = seconds > 0 ? seconds : timeTo(team["startx"], team["starty"]);
    team["alreadyTime"] = 0;
    tell(team);
  }
  void comeHome(const Json& team) {
    int64_t id = team["id"];
    for (const Json& slot : team["fightInfos"])
      if (slot["post"] <= Team::POSTS) player_.add({GamePowerConfig::Soldier, slot["typeid"], slot["num"]});
    if (auto loot = loot_.extract(id)) player_.add(loot.mapped());
    end(id);
  }
  void end(int64_t id) {
    for (size_t i = teams().size(); i-- > 0;)
      if (teams()[i]["id"] == id) teams().erase(i);
    world_.push(80103, {{"rs", 0}, {"id", id}});
  }

  World& world_;
  Player& player_;
  int64_t lastId_ = 0;
  std::map<int64_t, int> events_;
  std::map<int64_t, int64_t> since_;
  std::map<int64_t, RewardItem> loot_;
};

}  // namespace

void addMarchRules(World& world) {
  auto marches = std::make_shared<Marches>(world);
  auto result = [](int rs) { return Json{{"rs", rs}}; };
  world.atLogin.push_back([marches](Json& snapshot) { marches->writeTo(snapshot); });
  world.on(80001, [=](const Json& r) { return result(marches->send(r["team"], r["x"], r["y"], March::ATTACK)); });
  world.on(80013, [=](const Json& r) { return result(marches->send(r["team"], r["x"], r["y"], March::GO_HELP)); });
  world.on(80004, [=](const Json& r) { return result(marches->finish(idOf(r))); });
  world.on(80017, [=](const Json& r) { return Json{{"rs", marches->retreat(idOf(r))}, {"id", r["id"]}}; });
  world.on(80012, [=](const Json& r) {
    return Json{{"rs", 0}, {"time", marches->timeTo(r["x"], r["y"])}, {"x", r["x"]}, {"y", r["y"]}};
  });
  world.on(80014, [=](const Json& r) {
    marches->defender = marches->defender == idOf(r) ? 0 : idOf(r);
    return result(0);
  });
  world.on(80019, [=](const Json&) { return Json{{"rs", 0}, {"id", marches->defender}}; });
}
