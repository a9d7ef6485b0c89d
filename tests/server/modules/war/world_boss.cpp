// The world boss. When his activity opens he is on his way; then the whole cast attacks him again and again, as the player
// can, until he has lost all that he has or his time is over.
#include <random>

#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/battle_type.h"
#include "game/proxy/army/team.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/world_boss_proxy.h"
#include "server/modules/war/inspire.h"
#include "server/ranking.h"

namespace {

using State = WorldBossInfo::State;
using enum WorldBossInfo::State;
using enum WorldBossProxy::Command;

enum Refusal { NOT_NOW = -1, NO_TEAM = -2, RESTS = -3, NO_GOLD = -4, HIGHEST = -5, NO_VIP = -6 };
constexpr int kBars = 6;  // of health: he loses one after the other
constexpr int kHeadIcon = 503;
constexpr int kBoss = 5021, kRanking = 2;  // rows of MonsterGroupConfig and CurrentRankingConfig
constexpr int kKind = int(ServerAction::WORLD_BOSS);
constexpr int kPreparationLasts = 20, kFightLasts = 400, kRest = 30;  // all in seconds

// The boss of MonsterGroupConfig is worth a common army. Here he is a giant who grows with whoever attacks him: no army
// fells him alone, and the harm that it does depends on its power.
constexpr double kGiantStrength = 8;

FightOrder attackOf(Army army) {
  FightOrder order{.type = BattleType::world_boss, .left = std::move(army), .right = monsters(kBoss)};
  order.right.strength = kGiantStrength * double(powerOf(order.left)) / double(powerOf(order.right));
  order.right.headIcon = kHeadIcon;
  return order;
}

class WorldBoss {
 public:
  explicit WorldBoss(World& world) : world_(world), player_(world.player) {}

  void open(bool isOpen) {
    if (!isOpen) return finish(false);

    // Each of the others has to attack this often to fell him: once more than he has bars, or else one and the same man
    // would always strike the last blow at a bar.
    constexpr int attacks = kBars + 1;
    fullHealth_ = 0;
    for (const Cast::Person& person : world_.cast.others()) fullHealth_ += attacks * damageBy(person);

    state_ = PREPARING;
    health_ = fullHealth_;
    killers_.clear();
    damage_.clear();
    inspires_.clear();
    restsUntil_ = 0;
    startsAt_ = world_.now() + kPreparationLasts;
    endsAt_ = startsAt_ + kFightLasts;

    next_ = world_.after(kPreparationLasts, [this] {
      state_ = FIGHTING;
      attackOn();
    });
  }

  Json info() {
    Json inspires = Json::array();
    for (int type = 1; type <= 3; ++type) inspires.push_back({{"inSpireId", type}, {"level", inspires_[type]}});

    return {{"rs", 0},
            {"activityId", id()},
            {"state", state_},
            {"readTime", left(startsAt_)},
            {"endTime", state_ == OVER ? 0 : left(endsAt_)},
            {"coldDownTime", left(restsUntil_)},
            {"endActivityTime", kFightLasts},
            {"members", team_},
            {"inSpireinfos", inspires},
            {"name", ConfigDataManager::find(ConfigData::MonsterGroupConfig, kBoss).text("name")},
            {"bossIcon", kHeadIcon},
            {"totalHp", fullHealth_},
            {"nowHp", health_},
            {"monsterId", kBoss},
            {"myDamage", int64_t(damage_[player_.name()])},
            {"myRank", rank()},
            {"autoFight", int(isAuto_)},
            {"killerName", killers_},
            {"teamIcon", icon()}};
  }

  Json attack(const Json& request) {
    if (state_ != FIGHTING) return {{"rs", NOT_NOW}};
    if (team_.empty()) return {{"rs", NO_TEAM}};
    if (left(restsUntil_) > 0) return {{"rs", RESTS}};
    const FightOrder sortie = order();
    if (sortie.left.troops.empty()) return {{"rs", NO_TEAM}};  // none of its men is at home

    const FightResult result = fight(sortie);
    Json report = showFight(world_, result, request);
    report["damage"] = result.hurt;
    strike(result.hurt);
    world_.push(BattleProxy::FIGHT, report);
    return {{"rs", 0},
            {"activityId", id()},
            {"state", state_},
            {"coldDownTime", kRest},
            {"myDamage", int64_t(damage_[player_.name()])}};
  }

  int inspire(int type) {
    constexpr int group = 1;
    Row row = ConfigDataManager::find(ConfigData::InspireConfig, type);
    if (row.num("inspiregroup") != group || state_ == OVER) return NOT_NOW;
    int& level = inspires_[type];
    if (level >= row.num("maxlv")) return HIGHEST;
    if (!player_.payGold(row.num("goldneed") * (level + 1))) return NO_GOLD;
    ++level;
    return 0;
  }
  Json setTeam(const Json& members) {
    team_ = members;
    return {{"rs", 0}, {"icon", icon()}};
  }
  Json ranks() {
    Json list = Json::array();
    for (const Place& place : ranked(world_, damage_))
      list.push_back({{"rank", place.rank}, {"name", place.name}, {"level", place.level}, {"damage", place.score}});
    return {{"rs", 0}, {"ranks", list}, {"rankId", kRanking}};
  }
  int setAuto(bool on) {
    constexpr int leastVip = 6;
    if (player_.attr(PlayerPowerDefine::POWER_vipLevel) < leastVip) return NO_VIP;
    if (team_.empty()) return NO_TEAM;
    isAuto_ = on;
    return 0;
  }
  int endRest() {
    if (!player_.payGold(TimeUtils::getTimeCost(left(restsUntil_)))) return NO_GOLD;
    restsUntil_ = 0;
    return 0;
  }
  void watch(bool on) { isWatched_ = on; }
  void rename(const std::string& from, const std::string& to) {
    renameKey(damage_, from, to);
    std::ranges::replace(killers_, from, to);
  }

 private:
  int id() const { return activityOf(world_, kKind)["activityId"]; }
  int64_t left(int64_t until) const { return std::max<int64_t>(0, until - world_.now()); }
  int rank() const { return placeOf(player_.name(), ranked(world_, damage_)).rank; }
  int icon() const {  // the kind of soldiers that the team has most of
    int most = 0, model = 101;
    for (const Json& slot : team_) {
      const bool isAdviser = slot.value("post", 0) > Team::POSTS;
      if (!isAdviser && slot.value("num", 0) > most) {
        most = slot["num"];
        model = ConfigDataManager::find(ConfigData::ArmKindsConfig, slot["typeid"].get<int>()).num("model");
      }
    }
    return model;
  }

  FightOrder order() {
    FightOrder order = attackOf(inspired(playersArmy(world_, team_), inspires_));
    order.rewards = order.consolation = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, 20000},
                                         {GamePowerConfig::Item, 4014, 1}};
    return order;
  }
  // The player's army goes by itself, if any of its men are at home.
  void attackAlone() {
    const FightOrder next = order();
    if (next.left.troops.empty()) return;
    FightResult result = fight(next);
    countKills(world_, result);
    player_.lose(result.lost);
    player_.add(result.gains);
    strike(result.hurt);
  }
  // The player's own attack: what his men have done in the fight counts.
  void strike(int64_t damage) {
    player_.did(Player::FIGHT_BOSS);
    restsUntil_ = world_.now() + kRest;
    hits_.push_back({{"icon", icon()}, {"damage", damage}, {"name", player_.name()}});
    hurt(player_.name(), damage);
  }

  // What one of the others does to him in an attack, as the player would with such an army.
  int64_t damageBy(const Cast::Person& who) {
    auto [known, isNew] = strengths_.try_emplace(who.playerId);
    if (isNew) known->second = fight(attackOf(typicalArmy(who))).hurt;
    return known->second;
  }

  void hurt(const std::string& by, int64_t damage) {
    damage_[by] += damage;
    health_ = std::max<int64_t>(0, health_ - damage);
    auto nextBarEnds = [this] { return fullHealth_ / kBars * (kBars - 1 - int(killers_.size())); };
    while (int(killers_.size()) < kBars && health_ <= nextBarEnds()) killers_.push_back(by);
    if (health_ == 0) finish(true);
  }

  void attackOn() {
    const int pace = world_.isCatchingUp() ? kRest : 1;  // seconds between blows: nobody sees the single ones
    const auto& all = world_.cast.others();
    for (size_t i = 0; i < all.size() && state_ == FIGHTING; ++i) {
      if (pace == 1 && (size_t(world_.now()) + i) % kRest != 0) continue;  // like the player, each of them rests
      const Cast::Person& by = all[i];
      int64_t damage = damageBy(by) * int64_t(80 + luck_() % 40) / 100;
      if (isWatched_) {
        const int arm = 1 + int(luck_() % 4);
        const int grade = 1 + by.level / 16;
        hits_.push_back({{"icon", 100 * arm + grade}, {"damage", damage}, {"name", by.name}});
      }
      hurt(by.name, damage);
    }

    if (state_ == FIGHTING && isAuto_ && left(restsUntil_) == 0) attackAlone();
    Json hits = std::exchange(hits_, Json::array());
    if (isWatched_) world_.push(HITS_CAME, {{"myRank", rank()}, {"nowHp", health_}, {"infos", hits}});
    if (state_ == FIGHTING) next_ = world_.after(pace, [this] { attackOn(); });
  }

  // The boss is gone. For the next one the player sets his team, and automatic attacks, anew.
  void finish(bool isKill) {
    if (state_ == OVER) return;
    state_ = OVER;
    world_.cancel(next_);
    team_ = Json::array();
    isAuto_ = false;
    mailPlace(world_, "讨伐魔王", kRanking, rank());
    endActivity(world_, kKind);
    world_.pushState(BOSS_GONE, {{"activityId", id()}, {"isKill", int(isKill)}, {"killerName", killers_}});
  }

  World& world_;
  Player& player_;
  std::minstd_rand luck_;
  State state_ = OVER;
  int64_t fullHealth_ = 0, health_ = 0, startsAt_ = 0, endsAt_ = 0, restsUntil_ = 0;
  int next_ = 0;
  std::vector<std::string> killers_;          // who has struck the last blow at each bar of his health
  std::map<std::string, int64_t> strengths_;  // what each of the others does in an attack
  Scores damage_;
  Inspires inspires_;
  Json team_ = Json::array(), hits_ = Json::array();
  bool isAuto_ = false, isWatched_ = false;
};

}  // namespace

void addWorldBossRules(World& world) {
  constexpr int on = 1;
  auto boss = std::make_shared<WorldBoss>(world);
  world.onActivity[kKind].push_back([boss](bool isOpen) { boss->open(isOpen); });
  world.player.onRenamed.push_back([boss](const std::string& from, const std::string& to) { boss->rename(from, to); });

  world.on(GET_BOSS, [boss](const Json&) { return boss->info(); });
  world.on(ATTACK, [boss](const Json& request) { return boss->attack(request); });
  world.on(BUY_INSPIRE, [=](const Json& request) { return result(boss->inspire(request["typeId"])); });
  world.on(SAVE_TEAM, [boss](const Json& request) { return boss->setTeam(request["members"]); });
  world.on(GET_RANKS, [boss](const Json&) { return boss->ranks(); });
  world.on(WATCH, [=](const Json& request) {
    boss->watch(request["type"] == on);
    return result(0);
  });
  world.on(SET_AUTO_BATTLE, [boss](const Json& request) {
    return Json{{"rs", boss->setAuto(request["type"] == on)}, {"type", request["type"]}};
  });
  world.on(END_PAUSE, [=](const Json&) { return result(boss->endRest()); });
}
