// The raid of the rebels: while the timetable says so their armies stand on the map, in three grades that come one
// after the other. What an attack leaves of them stays; the others in the world kill some, too. Whoever strikes last
// has the kill, and when the raid is over the ranks are rewarded.
#include <numeric>

#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/world/rebels_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "server/march_goal.h"
#include "server/modules/world/bandits.h"
#include "server/modules/world/free_ground.h"
#include "server/ranking.h"

namespace {

using enum RebelsProxy::Command;

constexpr int kGrades = 3;
constexpr int kMostKills = 20;                        // no more than these count for a player in a raid
constexpr int kAppearsAfter[kGrades] = {0, 60, 150};  // seconds after the raid's beginning

struct Rebels {
  int grade = 1, level = 0;
  int group = 0;  // a row of MonsterGroupConfig
  WorldTile at = {};
  std::vector<Troop> troops = {};
  int men = 0;        // how many it had at first
  int64_t comes = 0;  // when it appears on the map
  std::string killer = {};
  int state(int64_t now) const {
    if (now < comes) return RebelArmyInfo::NOT_CREATE;
    return troops.empty() ? RebelArmyInfo::DEAD : RebelArmyInfo::ALIVE;
  }
  int health() const { return troops.empty() ? 0 : std::max(1, menIn(troops) * 100 / std::max(1, men)); }
};

using Kills = std::array<int, kGrades>;

Json infos(const Kills& kills) {
  Json list = Json::array();
  for (int grade = 1; grade <= kGrades; ++grade) list.push_back({{"type", grade}, {"num", kills[size_t(grade) - 1]}});
  return list;
}

int64_t score(const Kills& kills) {
  RebelsKills all;
  for (int grade = 1; grade <= kGrades; ++grade) all.push_back({grade, kills[size_t(grade) - 1]});
  return RebelsProxy::getKillScoreByKillInfo(all);
}

class Raid {
 public:
  explicit Raid(World& world) : world_(world), player_(world.player) {}

  void change(bool isOpen) {
    if (isOpen) {
      begin();
    } else {
      end();
    }
  }
  void rename(const std::string& from, const std::string& to) {
    renameKey(kills_, from, to);
    for (Rebels& army : armies_)
      if (army.killer == from) army.killer = to;
    if (last_.contains("playerRankInfos")) last_["playerRankInfos"]["name"] = to;
  }

  Json info() {
    auto left = [this](int64_t until) { return std::max<int64_t>(0, until - world_.now()); };
    Json answer{{"rs", 0},
                {"alreadyKill", ownKills()},
                {"canKill", kMostKills},
                {"endTime", isOpen_ ? left(ends_) : 0},
                {"eliteinTime", isOpen_ ? left(began_ + kAppearsAfter[1]) : 0},
                {"headerTime", isOpen_ ? left(began_ + kAppearsAfter[2]) : 0}};

    constexpr const char* lists[] = {"rebelArmyMobinfos", "rebelArmyEliteinfos", "rebelArmyHeaderinfos"};
    for (const char* list : lists) answer[list] = Json::array();
    for (const Rebels& army : armies_) {
      int state = army.state(world_.now());
      bool isHidden = state == RebelArmyInfo::NOT_CREATE;
      answer[lists[army.grade - 1]].push_back({{"type", army.grade},
                                               {"level", isHidden ? -1 : army.level},
                                               {"x", isHidden ? -1 : army.at.x},
                                               {"y", isHidden ? -1 : army.at.y},
                                               {"state", state},
                                               {"nowHp", army.health()},
                                               {"killerName", army.killer}});
    }
    return answer;
  }

  Json ranks() {
    auto [players, legions] = ranking();
    return {{"rs", 0},
            {"alreadyKillInfos", infos(kills_[name()])},
            {"legionAlreadyKillInfos", infos(legionKills()[legion()])},
            {"myRank", rankIn(players, name())},
            {"legionRank", rankIn(legions, legion())},
            {"playerAankInfos", players},
            {"legionAankInfos", legions}};
  }

  Json lastRaid() const { return last_; }
  Json takeReward(const Json& request) {
    constexpr int nothing = -1;
    auto side = RebelsRank(request["type"].get<int>());
    bool isOwn = side == RebelsRank::PLAYER;
    const char* state = isOwn ? "playerRewardState" : "legionRewardState";
    if (last_.value(state, int(RebelsPreWeekInfo::NONE)) != RebelsPreWeekInfo::READY) return {{"rs", nothing}};
    last_[state] = int(RebelsPreWeekInfo::TAKEN);
    player_.add(rewardOf(side, last_[isOwn ? "playerRankInfos" : "legionRankInfos"]["rank"]));
    return {{"rs", 0}, {"type", request["type"]}};
  }
  bool hasReward() const {
    return last_["playerRewardState"] == RebelsPreWeekInfo::READY ||
           last_["legionRewardState"] == RebelsPreWeekInfo::READY;
  }

  // The player's city has moved: rebels who were to appear there, or where his bandits are now, appear beside it.
  void makeRoom() {
    const WorldTile city = player_.home();
    std::vector<WorldTile> taken{city};
    for (const Json& camp : player_.part(BANDIT_CAMPS)) taken.push_back({camp["x"], camp["y"]});
    std::vector<WorldTile> places;
    for (const Rebels& army : armies_) places.push_back(army.at);

    for (Rebels& army : armies_) {
      if (army.state(world_.now()) != RebelArmyInfo::NOT_CREATE || !std::ranges::count(taken, army.at)) continue;
      army.at = freePlaceBeside(world_, city, places);
      places.push_back(army.at);
    }
  }

  // The tiles of the armies that stand on the map.
  Json tiles() {
    Json all = Json::array();
    for (const Rebels& army : armies_) {
      if (army.state(world_.now()) != RebelArmyInfo::ALIVE) continue;
      Json troops = Json::array();
      for (const Troop& troop : army.troops)
        troops.push_back({{"post", troop.post}, {"typeid", troop.typeId}, {"num", troop.num}});

      int64_t force = ConfigDataManager::find(ConfigData::MonsterGroupConfig, army.group).num("force");
      all.push_back({{"x", army.at.x},
                     {"y", army.at.y},
                     {"tileType", int(WorldTileType::Rebels)},
                     {"monsterGroupId", army.group},
                     {"rebelInfo",
                      {{"rebelArmyType", army.grade},
                       {"level", army.level},
                       {"nowHp", army.health()},
                       {"capacity", force},  // decides on the reward
                       {"masterCapacity", std::max<int64_t>(1, force * army.health() / 100)},
                       {"monsterInfo", {{"info", troops}}}}}});
    }
    return all;
  }
  bool findGoal(WorldTile at, MarchGoal& goal) {
    for (Rebels& army : armies_) {
      if (army.at != at || army.state(world_.now()) != RebelArmyInfo::ALIVE) continue;
      Army guards = monsters(army.group);
      guards.troops = army.troops;
      goal = {.type = MarchTarget::REBELS,
              .name = std::string(RebelsProxy::kindOf(army.grade).text("monsterName")),
              .level = army.level,
              .fightType = BattleType::rebels,
              .guards = guards,
              .onFought = [this, &army](const FightResult& result) { return fought(army, result); }};
      return true;
    }
    return false;
  }

 private:
  std::string name() const { return player_.name(); }
  std::string legion() const { return player_.legionName(); }
  int ownKills() {
    const Kills& kills = kills_[name()];
    return std::accumulate(kills.begin(), kills.end(), 0);
  }

  void begin() {
    constexpr int apart = 2;
    isOpen_ = true;
    began_ = world_.now();
    ends_ = began_ + durationOf(world_, int(ServerAction::REBELS));
    armies_.clear();
    kills_.clear();

    const WorldTile city = player_.home();
    int most = 0, count = 0;
    for (Row kind : ConfigDataManager::table(ConfigData::ArmyGoDesignConfig)) {
      most = std::max(most, kind.num("monsterNum"));
      count += kind.num("monsterNum");
    }

    auto places = freeGround(world_, city, count, apart);
    for (int i = 0; i < most; ++i) {  // in turns, so that each grade has some near the city
      for (Row kind : ConfigDataManager::table(ConfigData::ArmyGoDesignConfig)) {
        if (i < kind.num("monsterNum") && armies_.size() < places.size())
          armies_.push_back(armyOf(kind.num("monsterType"), places[armies_.size()]));
      }
    }
    strike();
  }

  Rebels armyOf(int grade, WorldTile at) const {
    constexpr int lowest = 10, weaker = 12, step = 4;                       // levels
    constexpr int beforeGroups = 8200, strongest = 7, levelsPerGroup = 10;  // of MonsterGroupConfig
    int level = std::max(lowest, int(player_.attr(PlayerPowerDefine::POWER_level)) - weaker + step * grade);
    int group = beforeGroups + std::min(level / levelsPerGroup, strongest);

    Rebels army{.grade = grade, .level = level, .group = group, .at = at};
    army.troops = monsters(army.group).troops;
    army.men = menIn(army.troops);
    army.comes = began_ + kAppearsAfter[grade - 1];
    return army;
  }

  // Now and then somebody else kills the army that stands farthest from the player.
  void strike() {
    constexpr int pause = 25;
    world_.after(pause, [this] {
      if (!isOpen_) return;
      const auto& people = world_.cast.others();
      ++strikes_;
      const Cast::Person& who = people[size_t(strikes_ * 5) % people.size()];  // another one each time

      for (size_t i = armies_.size(); i-- > 0;) {
        if (armies_[i].state(world_.now()) == RebelArmyInfo::ALIVE) {
          kill(armies_[i], who.name);
          break;
        }
      }
      strike();
    });
  }
  void kill(Rebels& army, const std::string& killer) {
    army.troops.clear();
    army.killer = killer;
    ++kills_[killer][size_t(army.grade) - 1];
  }

  // Beyond the kills that count for him, a player can still destroy armies, but wins nothing.
  std::vector<RewardItem> fought(Rebels& army, const FightResult& result) {
    army.troops = result.right;
    player_.did(Player::FIGHT_REBELS);
    if (!result.won) return {};
    army.killer = name();
    if (ownKills() >= kMostKills) return {};
    kill(army, name());
    player_.did(Player::BEAT_REBELS);

    int64_t force = ConfigDataManager::find(ConfigData::MonsterGroupConfig, army.group).num("force");
    Row band = ConfigDataManager::findInRange(ConfigData::ArmyGoMonsterConfig, "monsterFightInterval", force);
    std::vector<RewardItem> rewards = band.cells<RewardItem>("killReward");
    std::ranges::copy(band.cells<RewardItem>("goRewardShow"), std::back_inserter(rewards));
    return rewards;
  }

  // ---- ranks

  std::map<std::string, Kills> legionKills() const {
    std::map<std::string, Kills> all;
    for (const auto& [who, kills] : kills_) {
      const Cast::Person* person = world_.cast.find(who);
      if (!person || !person->legion) continue;
      for (size_t i = 0; i < kills.size(); ++i) all[person->legionName()][i] += kills[i];
    }
    return all;
  }
  Json listOf(const std::map<std::string, Kills>& all) const {
    Scores scores;
    for (const auto& [who, kills] : all) scores[who] = score(kills);
    Json list = Json::array();
    for (const Place& place : ranked(world_, scores))
      list.push_back({{"rank", place.rank}, {"name", place.name}, {"killInfos", infos(all.at(place.name))}});
    return list;
  }
  std::pair<Json, Json> ranking() const { return {listOf(kills_), listOf(legionKills())}; }
  static int rankIn(const Json& ranks, const std::string& who) {
    const Json* place = ranks.lookUp("name", who);
    return place ? place->at("rank").get<int>() : -1;
  }
  void mailLastRewards() {
    for (auto [side, state, place] : {std::tuple{RebelsRank::PLAYER, "playerRewardState", "playerRankInfos"},
                                      std::tuple{RebelsRank::LEGION, "legionRewardState", "legionRankInfos"}}) {
      if (last_[state] == int(RebelsPreWeekInfo::READY))
        mailUntaken(world_, "剿灭叛军", rewardOf(side, last_[place]["rank"]));
    }
  }
  static std::vector<RewardItem> rewardOf(RebelsRank side, int rank) {
    for (Row tier : RebelsProxy::getRewardDataList(side))
      if (rank >= tier.num("ranking") && rank <= tier.num("rankingii")) return tier.cells<RewardItem>("reward");
    return {};
  }

  void end() {
    isOpen_ = false;
    armies_.clear();

    auto [players, legions] = ranking();
    auto stateOf = [](RebelsRank side, int rank) {
      return int(rewardOf(side, rank).empty() ? RebelsPreWeekInfo::NONE : RebelsPreWeekInfo::READY);
    };
    mailLastRewards();
    int own = rankIn(players, name());
    int ofLegion = rankIn(legions, legion());

    last_ = {
        {"rs", 0},
        {"playerRewardState", stateOf(RebelsRank::PLAYER, own)},
        {"legionRewardState", own > 0 ? stateOf(RebelsRank::LEGION, ofLegion) : int(RebelsPreWeekInfo::NONE)},
        {"playerRankInfos", {{"rank", own}, {"name", name()}, {"killInfos", infos(kills_[name()])}}},
        {"legionRankInfos", {{"rank", ofLegion}, {"name", legion()}, {"killInfos", infos(legionKills()[legion()])}}}};
    if (hasReward()) world_.push(REWARD_READY, {{"rs", 0}});
  }

  World& world_;
  Player& player_;
  bool isOpen_ = false;
  int64_t began_ = 0, ends_ = 0;
  int strikes_ = 0;
  std::vector<Rebels> armies_;
  std::map<std::string, Kills> kills_;  // by the name of who has killed them
  Json last_ = {{"rs", 0},
                {"playerRewardState", int(RebelsPreWeekInfo::NONE)},
                {"legionRewardState", int(RebelsPreWeekInfo::NONE)}};
};

}  // namespace

void addRebelRules(World& world) {
  auto raid = std::make_shared<Raid>(world);
  world.onActivity[int(ServerAction::REBELS)].push_back([raid](bool isOpen) { raid->change(isOpen); });
  world.atLogin["rebelArmyReward"] = [raid] { return int(raid->hasReward()); };
  world.player.onRenamed.push_back([raid](const std::string& from, const std::string& to) { raid->rename(from, to); });
  world.onMoved.push_back([raid](WorldTile) { raid->makeRoom(); });

  MapState& map = world.shared.of<MapState>();
  map.tiles.push_back([raid] { return raid->tiles(); });
  map.goals.push_back([raid](WorldTile at, MarchGoal& goal) { return raid->findGoal(at, goal); });

  world.on(GET_RAID, [raid](const Json&) { return raid->info(); });
  world.on(GET_RANKS, [raid](const Json&) { return raid->ranks(); });
  world.on(GET_LAST_RAID, [raid](const Json&) { return raid->lastRaid(); });
  world.on(TAKE_REWARD, [raid](const Json& request) { return raid->takeReward(request); });
}
