// Three camps of bandits near the player's city. A camp that was beaten rests, then holds stronger ones, as far as he
// can beat them. When he has beaten all, they are gone for a while, and those who come then are a match for him.
#include "server/modules/world/bandits.h"
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"
#include "server/fight.h"
#include "server/modules/world/free_ground.h"

namespace {

using enum BanditDungeonProxy::Command;
constexpr int kCamps = 3;

class Bandits {
 public:
  explicit Bandits(World& world) : world_(world), player_(world.player) {
    Json& all = list();
    if (all.empty()) settleNear(player_.home());
    for (const Json& camp : all) restsUntil_[camp["id"]] = world.now() + camp["remainRestTime"].get<int>();
  }

  Json campsNow() {
    Json all = Json::array();
    for (const Json& camp : list())
      if (!areGone_) all.push_back(told(camp));
    return all;
  }

  // A camp that stood where the player's city stands now comes back beside it.
  void makeRoom() {
    const WorldTile city = player_.home();
    for (Json& camp : list()) {
      if (WorldTile{camp["x"], camp["y"]} != city) continue;
      WorldTile at = freePlaceBeside(world_, city);
      camp["x"] = at.x;
      camp["y"] = at.y;
      if (!areGone_) tellAll();
    }
  }

  Json look(const Json& request) {
    constexpr int gone = -1, stillRests = -2;
    Json* camp = find(request["id"]);
    if (!camp) return {{"rs", gone}, {"id", request["id"]}};
    Json now = told(*camp);
    int rs = now["remainRestTime"] > 0 ? stillRests : 0;
    return {{"rs", rs}, {"id", now["id"]}, {"remainRestTime", now["remainRestTime"]}, {"banditInfo", now}};
  }

  Json attack(const Json& request) {
    constexpr int gone = -1, rests = -2, nobody = -3, noEnergy = -4;
    Json* camp = find(request["id"]);
    if (!camp) return {{"rs", gone}};
    if (told(*camp)["remainRestTime"] > 0) return {{"rs", rests}};

    Row event = ConfigDataManager::find(ConfigData::PanditMonsterConfig, (*camp)["eventId"].get<int>());
    FightOrder order{.type = BattleType::kill,
                     .left = playersArmy(world_, request["infos"]),
                     .right = monsters(event.num("monstergroup")),
                     .rewards = event.cells<RewardItem>("rewardshow")};
    append(order.rewards, fixedRewards(event.cells<int>("firstreward")));  // the client promises it for each victory
    if (order.left.troops.empty()) return {{"rs", nobody}};
    if (!player_.pay({{GamePowerConfig::Resource, PlayerPowerDefine::POWER_crusadeEnergy, 1}}))
      return {{"rs", noEnergy}};

    player_.did(Player::FIGHT_BANDITS);
    Json report = showFight(world_, order, request);
    world_.push(BattleProxy::FIGHT, report);
    if (report["rc"] == 0) beat(*camp, event);

    Json answer{{"rs", 0}, {"banditInfo", told(*camp)}, {"isAllKill", int(beaten_.size() == list().size())}};
    if (answer["isAllKill"] == 1) leave();
    return answer;
  }

 private:
  Json& list() {
    Json& all = player_.part(BANDIT_CAMPS);
    if (all.is_null()) all = Json::array();
    return all;
  }
  Json* find(int id) { return areGone_ ? nullptr : list().lookUp("id", id); }
  Json told(const Json& camp) {
    Json now = camp;
    now["remainRestTime"] = std::max<int64_t>(0, restsUntil_[camp["id"]] - world_.now());
    return now;
  }

  void settleNear(WorldTile city) {
    constexpr int apart = 1, weakest = 4;
    int level = int(player_.attr(PlayerPowerDefine::POWER_level));
    int id = 1;
    Row first = ConfigDataManager::find(ConfigData::PanditMonsterConfig, {{"lv", std::max(weakest, level / 2)}});
    int event = first.num("ID");

    for (WorldTile at : freeGround(world_, city, kCamps, apart)) {
      list().push_back({{"id", id}, {"x", at.x}, {"y", at.y}, {"eventId", event}, {"remainRestTime", 0}});
      ++id;
      ++event;
    }
  }

  void beat(Json& camp, Row event) {
    player_.did(Player::BEAT_BANDITS, event.num("lv"));
    for (auto deed : {Player::CLEAR_CAMP, Player::WIN_ON_MAP}) player_.did(deed);
    camp["eventId"] = std::min(event.num("ID") + kCamps, matchOf(camp));
    restsUntil_[camp["id"]] = world_.now() + event.num("coolDown");
    beaten_.insert(camp["id"].get<int>());
  }
  // Who may come to a camp at most, as an ID of PanditMonsterConfig, where each row is stronger than the last. No two
  // camps hold the same.
  int matchOf(const Json& camp) const {
    int weaker = kCamps - camp["id"].get<int>();
    return std::max(kCamps, strongest()) - weaker;
  }
  // The strongest bandits who dare to come: their level is about the player's own, and they are no match for his best
  // team.
  int strongest() const {
    constexpr int levelsAbove = 1;
    constexpr double match = 0.7;
    int64_t level = player_.attr(PlayerPowerDefine::POWER_level) + levelsAbove;
    double power = match * double(player_.attr(PlayerPowerDefine::POWER_highestCapacity));
    int last = 0;
    for (Row event : ConfigDataManager::table(ConfigData::PanditMonsterConfig)) {
      Row group = ConfigDataManager::find(ConfigData::MonsterGroupConfig, event.num("monstergroup"));
      if (event.num("lv") <= level && group.num("force") <= power) last = std::max(last, event.num("ID"));
    }
    return last;
  }
  void leave() {
    constexpr int pause = 600;
    beaten_.clear();
    areGone_ = true;
    thank();
    world_.after(pause, [this] {
      areGone_ = false;
      for (Json& camp : list()) camp["eventId"] = matchOf(camp);
      tellAll();
    });
  }
  // The court thanks the player: it raises one resource after the other, as BuffShowConfig says it.
  void thank() {
    constexpr int firstFavour = 301, favours = 5;
    constexpr int64_t lasts = 4 * 3600;
    Row favour = ConfigDataManager::find(ConfigData::BuffShowConfig, firstFavour + thanked_ % favours);
    ++thanked_;
    const auto& effect = favour.cells<int>("propertyEffect");
    player_.boost({.item = favour.num("ID"), .attribute = effect.at(0), .value = effect.at(1)}, lasts);
  }
  void tellAll() {
    Json all = Json::array();
    for (const Json& camp : list()) all.push_back(told(camp));
    world_.push(CAMPS_CHANGED, {{"infos", all}});
  }

  World& world_;
  Player& player_;
  std::map<int, int64_t> restsUntil_;  // by camp
  std::set<int> beaten_;               // camps that were beaten since they came
  bool areGone_ = false;
  int thanked_ = 0;
};

}  // namespace

void addBanditRules(World& world) {
  auto bandits = std::make_shared<Bandits>(world);
  world.atLogin[BANDIT_CAMPS] = [bandits] { return bandits->campsNow(); };
  world.onMoved.push_back([bandits](WorldTile) { bandits->makeRoom(); });
  world.on(GET_CAMP, [bandits](const Json& request) { return bandits->look(request); });
  world.on(ATTACK, [bandits](const Json& request) { return bandits->attack(request); });
}
