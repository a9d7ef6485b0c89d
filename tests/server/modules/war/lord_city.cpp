// Lord cities are at war while their activity is open: legions gather first, then all the others storm each city. Its
// boss falls, then its wall, and whoever has struck the last blow holds the city until somebody does the same to him.
#include "framework/look_up.h"
#include "game/battle_type.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/world_layout.h"
#include "server/bonuses.h"
#include "server/modules/legion/legions.h"
#include "server/modules/player/honours.h"
#include "server/modules/social/chat.h"
#include "server/modules/social/mail.h"
#include "server/modules/war/city_war.h"
#include "server/modules/war/inspire.h"
#include "server/modules/world/cities.h"
#include "server/ranking.h"

namespace {

using enum LordCityAffairsProxy::Command;
using enum LordCityBattleProxy::Command;
using enum LordCityProxy::Command;
using enum LordCityInfo::State;
using enum LordCityInfo::Reward;
using Defender = LordCityDefender::Type;
using enum LordCityDefender::Type;

enum Refusal { NOT_NOW = -1, NO_RIGHT = -2, RESTS = -3, NO_TEAM = -4, NO_GOLD = -5, HIGHEST = -6, GONE = -7 };
constexpr int kActivity = int(ServerAction::LORDCITY_BATTLE);
constexpr int kGatheringLasts = 120, kFightLasts = 300, kStormPause = 2;  // seconds
constexpr size_t kMostReports = 20;

struct Holder {
  std::string legion, commander, vice, viceCommander;
  std::string before;  // the legion that held the city when the war began
  int skillUses = 0;   // how often its lord can still use his skill
};
// The legion that the player expects to hold a city when a war over it ends next. He has one vote a day for each city.
struct Vote {
  int64_t legion = 0;  // its id; 0: he has no vote in this war
  int64_t at = 0, rewardedAt = 0;
  bool isDecided = false;  // that war is over
};
struct City : Holder {
  int64_t boss = 0, wall = 0;              // the health that each has left
  int64_t safeUntil = 0;                   // nobody can attack it for a while after it has changed hands
  int64_t attackRest = 0, defendRest = 0;  // the player's: until when he can't attack or defend
  Json team = Json::array();               // the player's team that defends the city
  Scores damage, legionDamage;
  std::map<std::string, int> fights;  // how many, by player and by legion
  Inspires inspires;
  std::deque<Json> reports, ownReports;    // the player's own ones stay, however much others fight
  std::map<std::string, int64_t> resting;  // until when beaten defenders rest
  bool isJoined = false;                   // the player has sent men to attack or defend it
  int reward = NONE;
  Vote vote;
  std::string invited;  // the legion that its lord would have beside him
};

constexpr PlayerPart SKILLS_LEFT{"citySkillInfos"};

class LordCities {
 public:
  explicit LordCities(World& world) : world_(world), player_(world.player) {
    for (Row row : ConfigDataManager::table(ConfigData::CityBattleConfig)) {
      const Cast::Legion& legion = *world.cast.great().at(size_t(row.num("ID") - 1));
      City& city = cities_[row.num("ID")];
      city.legion = legion.name;
      city.commander = legion.leader->name;
      city.skillUses = skillOf(row.num("ID")).num("useTimes");
      for (const Json& skill : player_.part(SKILLS_LEFT))
        if (skill["typeId"] == skillOf(row.num("ID")).num("ID")) city.skillUses = skill["leesNum"];
    }
  }

  void change(bool isOpen) {
    world_.cancel(next_);
    if (!isOpen) rewardLegion();
    begins_ = isOpen ? world_.now() + kGatheringLasts : 0;

    for (auto& [id, city] : cities_) {
      if (isOpen) {
        arm(id, city);
      } else {
        settle(id, city);
      }
      tell(id);
    }

    if (isOpen) {
      next_ = world_.after(kGatheringLasts, [this] { storm(); });
      return;
    }

    world_.push(REWARD_COUNT_CHANGED, {{"rewardNum", rewards()}});
    invite();
  }

  void renamePlayer(const std::string& from, const std::string& to) {
    for (auto& [id, city] : cities_) {
      for (std::string* name : {&city.commander, &city.viceCommander})
        if (*name == from) *name = to;
      renameKey(city.damage, from, to);
      renameKey(city.fights, from, to);
      for (auto* reports : {&city.reports, &city.ownReports}) {
        for (Json& report : *reports) {
          for (const char* side : {"attackerName", "defenderName"})
            if (report[side] == from) report[side] = to;
        }
      }
    }
  }
  void renameLegion(const std::string& from, const std::string& to) {
    for (auto& [id, city] : cities_) {
      renameKey(city.legionDamage, from, to);
      renameKey(city.fights, from, to);
      for (std::string* name : {&city.legion, &city.vice, &city.before, &city.invited})
        if (*name == from) *name = to;
    }
  }
  // Where the player commanded a city for his legion, its leader does now. A legion that is gone holds no city.
  void leaveLegion(const std::string& legion, bool isGone) {
    const Cast::Legion* left = world_.cast.legion(legion);  // null if it is gone
    for (auto& [id, city] : cities_) {
      for (auto [holder, commander] : {std::pair(&city.legion, &city.commander), {&city.vice, &city.viceCommander}}) {
        if (*holder != legion) continue;
        if (isGone) {
          holder->clear();
          commander->clear();
        } else if (*commander == name()) {
          *commander = left->leader->name;
        }
      }
      if (city.before == legion) city.before.clear();
      city.team = Json::array();
    }
  }
  int rewards() const {
    return int(std::ranges::count_if(cities_, [](const auto& entry) { return entry.second.reward == WAITS; }));
  }

  void tellInvited() {
    if (!world_.cast.leadsLegion()) return;
    for (const auto& [id, city] : cities_)
      if (city.invited == own()) world_.push(INVITATION_CAME, {{"cityId", id}, {"legionName", city.legion}});
  }

  City* find(const Json& request) { return lookUp(cities_, request["cityId"]); }

  Json list() {
    Json all = Json::array();
    for (auto& [id, city] : cities_) {
      all.push_back({{"cityId", id},
                     {"cityState", state()},
                     {"startTime", nextOpening(world_, kActivity)},
                     {"legionName", city.legion},
                     {"rewardState", city.reward}});
    }
    return {{"rs", 0}, {"cityInfos", all}};
  }
  Json host(int id) {
    const City& city = cities_[id];
    return {{"cityId", id},
            {"cityState", int(state() != TRUCE)},  // here it only says whether there is war
            {"prepareTime", state() == READY ? begins_ - world_.now() : 0},
            {"timeLeft", state() == BATTLE ? begins_ + kFightLasts - world_.now() : 0},
            {"startTime", nextOpening(world_, kActivity)},
            {"hostLegion", city.legion},
            {"hostCommander", city.commander},
            {"viceLegion", city.vice},
            {"viceCommander", city.viceCommander},
            {"bossNowHp", city.boss},
            {"bossMaxHp", bossOf(id).num("bossHp")},
            {"wallNowHp", city.wall}};
  }
  Json ownState(const City& city) {
    return {{"rs", 0},
            {"infos",
             {{"attackTime", left(city.attackRest)},
              {"defendTime", left(city.defendRest)},
              {"rechangeTime", left(city.safeUntil)},
              {"isSetTeam", int(!city.team.empty())},
              {"participate", int(mayFight())},
              {"score", int64_t(lookUpOrEmpty(city.damage, name()))}}}};
  }

  // What a city does for the legion that holds it, and some more for its lord. Members of this legion or its vice
  // legion who live in the city's safe area have more, as CityRewardConfig says.
  void help(Player::Bonuses& sum) const {
    using Power = PlayerPowerDefine;
    struct Honour {
      int id = 0, attribute = 0, value = 0;  // as BuffShowConfig has them
    };
    static const std::map<int, std::pair<Honour, Honour>> gives = {
        {1, {{13002, Power::POWER_damadd, 500}, {14001, Power::POWER_atkRate, 500}}},
        {2, {{13003, Power::POWER_damder, 500}, {14002, Power::POWER_hpMaxRate, 500}}},
        {3, {{13005, Power::NOR_POWER_speedRate, 1000}, {14008, Power::NOR_POWER_armproductrate, 10}}},
        {4, {{13006, Power::NOR_POWER_cityspeedrate, 10}, {14009, Power::NOR_POWER_taelyield, 15}}}};

    std::vector<int>& honours = world_.shared.of<StandingHonours>().ids;
    honours.clear();
    auto add = [&](const Honour& honour) {
      sum[honour.attribute] += honour.value;
      honours.push_back(honour.id);
    };

    int home = WorldLayout::getLordCityIdByPos(player_.home().x, player_.home().y);
    for (const auto& [id, city] : cities_) {
      if (isOwn(city) && gives.contains(id)) {
        const auto& [member, lord] = gives.at(id);
        add(member);
        if (city.commander == name()) add(lord);
      }

      bool isVice = !own().empty() && city.vice == own();
      if (id != home || (!isOwn(city) && !isVice)) continue;
      for (int honour :
           ConfigDataManager::find(ConfigData::CityRewardConfig, id).cells<int>(isVice ? "viceBuff" : "buffEffect")) {
        const auto& effect = ConfigDataManager::find(ConfigData::BuffShowConfig, honour).cells<int>("propertyEffect");
        add({honour, raisedAttribute(effect.at(0)), effect.at(1)});
      }
    }
  }

  // ---- attack and defence

  Json defenders(int id) {
    const City& city = cities_[id];
    Json all = Json::array();
    if (city.boss > 0)
      return Json::array({{{"type", BOSS}, {"id", bossOf(id).num("ID")}, {"capacity", forceOf(bossOf(id))}}});

    auto there = garrison(city);
    if (!city.team.empty()) there.insert(there.begin(), &world_.cast.self());
    for (const Cast::Person* person : there) {
      all.push_back(person->as({"name", "level", "capacity", "icon"}));
      all.back().update({{"type", PLAYER}, {"id", std::stoll(person->playerId)}});
    }
    if (city.wall > 0) all.push_back({{"type", WALL}, {"id", wallOf(id).num("ID")}, {"capacity", forceOf(wallOf(id))}});
    return all;
  }
  Json attack(int id, Defender whom, const Json& request) {
    City& city = cities_[id];
    if (state() != BATTLE || left(city.safeUntil) > 0) return {{"rs", NOT_NOW}};
    if (!mayFight() || isOwn(city)) return {{"rs", NO_RIGHT}};
    if (left(city.attackRest) > 0) return {{"rs", RESTS}};

    Army army = inspired(playersArmy(world_, request["infos"]), city.inspires);
    if (army.troops.empty()) return {{"rs", NO_TEAM}};
    constexpr int playersBlows = 5;                  // this many fell the boss
    constexpr int weaker[] = {0, 1500, 3000, 5000};  // for each city that his legion holds, as CityBattleConfig warns
    army.bonuses[PlayerPowerDefine::POWER_damadd] -=
        weaker[std::ranges::count_if(cities_, [this](const auto& entry) { return isOwn(entry.second); })];

    const Cast::Person* defender = nullptr;  // the player who is attacked
    if (whom == PLAYER && city.boss <= 0) {
      for (const Cast::Person* person : garrison(city))
        if (person->playerId == std::to_string(number(request["playerId"]))) defender = person;
    }
    if (whom == BOSS && city.boss <= 0) return {{"rs", GONE}};
    if (whom == WALL && (city.boss > 0 || city.wall <= 0)) return {{"rs", GONE}};
    if (whom == PLAYER && !defender) return {{"rs", GONE}};

    FightOrder order{.type = whom == BOSS ? BattleType::lord_boss : BattleType::lord_city,
                     .left = army,
                     .right = defender ? typicalArmy(*defender) : guards(id, whom, playersBlows)};

    player_.did(Player::LORD_CITY_WAR);
    city.isJoined = true;
    const FightResult result = fight(order);
    Json report = showFight(world_, result, request);
    note(city, {name(), own()}, {order.right.name, defender ? city.legion : ""}, result.won, report["battle"]["id"]);
    city.attackRest = world_.now() + row(id).num("attackRest");

    if (!defender) {
      strike(id, name(), own(), result);
    } else if (result.won) {
      beat(id, *defender);
      tellDefenders(id);
    }

    world_.push(BattleProxy::FIGHT, report);
    Json answer{{"rs", 0}, {"cd", row(id).num("attackRest")}};
    if (!defender) answer["hpNow"] = whom == BOSS ? city.boss : city.wall;
    return answer;
  }
  int defend(City& city, const Json& members) {
    if (state() == TRUCE) return NOT_NOW;
    if (!isOwn(city)) return NO_RIGHT;
    if (left(city.defendRest) > 0) return RESTS;
    if (playersArmy(world_, members).troops.empty()) return NO_TEAM;
    city.team = members;
    player_.did(Player::LORD_CITY_WAR);
    city.isJoined = true;
    return 0;
  }
  Json withdraw(int id) {
    City& city = cities_[id];
    if (city.team.empty()) return {{"rs", GONE}};
    city.team = Json::array();
    city.defendRest = world_.now() + row(id).num("retreatRest");
    return {{"rs", 0}, {"cd", row(id).num("retreatRest")}};
  }
  int buyOffRest(int id, bool ofDefence) {
    City& city = cities_[id];
    int64_t& until = ofDefence ? city.defendRest : city.attackRest;
    if (!player_.payGold(left(until) * row(id).num("restCost"))) return NO_GOLD;
    until = 0;
    return 0;
  }

  Json inspires(City& city, int id) const {
    Json all = Json::array();
    for (Row kind : ConfigDataManager::filter(ConfigData::InspireConfig, {{"inspiregroup", row(id).num("inspireID")}}))
      all.push_back({{"id", kind.num("ID")}, {"level", city.inspires[kind.num("ID")]}});
    return {{"rs", 0}, {"infos", all}};
  }
  int inspire(City& city, int id, int type) {
    Row kind = ConfigDataManager::find(ConfigData::InspireConfig, type);
    if (kind.num("inspiregroup") != row(id).num("inspireID") || state() == TRUCE) return NOT_NOW;
    if (!mayFight()) return NO_RIGHT;
    int& level = city.inspires[type];
    if (level >= kind.num("maxlv")) return HIGHEST;
    if (!player_.payGold(kind.num("goldneed") * (level + 1))) return NO_GOLD;
    ++level;
    return 0;
  }

  // ---- votes, the vice legion, rewards, and what has happened

  Json votes(const City& city) {
    Json all = Json::array();
    for (const auto& [power, legion] : strongest()) {
      all.push_back({{"legionId", std::stoll(legion->id)},
                     {"legionName", legion->name},
                     {"capacity", power},
                     {"votes", 3 * legion->level + int(std::stoll(legion->id) == city.vote.legion)}});
    }
    return {{"rs", 0}, {"voteInfos", all}, {"voteLegionId", city.vote.legion}, {"drawVoteTime", city.vote.rewardedAt}};
  }
  int vote(City& city, const Json& legion) {
    static constexpr int hasVoted = -1;
    if (city.vote.legion != 0) return hasVoted;
    city.vote = {.legion = number(legion), .at = world_.now()};
    return 0;
  }
  int rewardVote(City& city) {
    static constexpr int hasNotVoted = -1, isRewarded = -2;
    if (city.vote.legion == 0) return hasNotVoted;
    if (city.vote.rewardedAt != 0) return isRewarded;
    city.vote.rewardedAt = world_.now();
    player_.add(voteReward());
    return 0;
  }
  int reward(int id) {
    City& city = cities_[id];
    if (city.reward != WAITS) return GONE;
    city.reward = TAKEN;
    player_.add(chestOf(id));
    return 0;
  }
  // The lord invites a vice legion, which thinks it over and agrees.
  int appoint(City& city, const Json& legionId) {
    constexpr int thinks = 3;
    static constexpr int accepts = 1;
    if (city.commander != name()) return NO_RIGHT;
    const Cast::Legion* legion = world_.cast.legionById(std::to_string(number(legionId)));
    if (!legion || legion->name == city.legion) return GONE;

    world_.after(thinks, [this, &city, vice = legion->name, leader = legion->leader->name] {
      city.vice = vice;
      city.viceCommander = leader;
      world_.push(INVITATION_ANSWERED, {{"result", accepts}, {"legionName", city.vice}});
    });
    return 0;
  }
  // The player's legion was invited, and he answers.
  int join(City& city, int reply) {
    constexpr int accepts = 1;
    if (own().empty() || city.invited != own()) return NO_RIGHT;
    city.invited.clear();
    if (reply == accepts) {
      city.vice = own();
      city.viceCommander = name();
    }
    return 0;
  }
  Json qualified() const {
    Json all = Json::array();
    for (const auto& [power, legion] : strongest()) {
      all.push_back({{"rank", all.size() + 1},
                     {"legionName", legion->name},
                     {"capacity", power},
                     {"curNumber", world_.cast.sizeOf(*legion)},
                     {"maxNumber", Legions::mostMembers(legion->level)}});
    }
    return {{"rs", 0}, {"myQualify", int(mayFight())}, {"infos", all}};
  }
  enum class Rank { PLAYERS, LEGIONS, MEMBERS };
  Json ranks(City& city, Rank of) {
    Scores scores = of == Rank::LEGIONS ? city.legionDamage : city.damage;
    if (of == Rank::MEMBERS) {
      std::erase_if(scores, [this](const auto& entry) {
        const Cast::Person* person = world_.cast.find(entry.first);
        return !person || !person->isIn(own());
      });
    }

    Json all = Json::array();
    for (const Place& place : ranked(world_, scores)) {
      all.push_back({{"rank", place.rank},
                     {"name", place.name},
                     {"level", of == Rank::LEGIONS ? levelOf(place.name) : place.level},
                     {"times", city.fights[place.name]},
                     {"score", place.score}});
    }
    return {{"rs", 0}, {"ranks", all}};
  }
  static Json answerOf(const std::deque<Json>& reports) { return {{"rs", 0}, {"reports", reports}}; }

  // ---- the skills of their lords

  Json skills() const {
    Json all = Json::array();
    for (const auto& [id, city] : cities_)
      if (isLord(city)) all.push_back({{"typeId", skillOf(id).num("ID")}, {"leesNum", city.skillUses}});
    return all;
  }
  void markSkillsTold() { toldSkills_ = skills(); }
  void tellSkills() {
    Json now = skills();
    if (now == toldSkills_) return;
    toldSkills_ = now;
    world_.push(LORD_SKILLS_CHANGED, {{"rs", 0}, {"skillInfos", now}});
  }
  // A lord's skill keeps another player's city in its place for a while.
  Json useSkill(int type, const std::string& target) {
    constexpr int usedUp = -1, outside = -2;
    constexpr int64_t lasts = 12 * 3600;
    const Cast::Person* who = world_.cast.findOther(target);
    auto found = std::ranges::find_if(
        cities_, [&](const auto& entry) { return isLord(entry.second) && skillOf(entry.first).num("ID") == type; });
    if (found == cities_.end() || found->second.skillUses <= 0) return {{"rs", usedUp}};
    if (!who || WorldLayout::getLordCityIdByPos(who->city.x, who->city.y) != found->first) return {{"rs", outside}};

    --found->second.skillUses;
    markSkillsTold();  // the client counts this use by itself
    holdCity(world_, *who, lasts);
    return {{"rs", 0}, {"typeId", type}};
  }

 private:
  static const std::vector<RewardItem>& chestOf(int id) {
    return ConfigDataManager::find(ConfigData::CityRewardConfig, id).cells<RewardItem>("cityReward");
  }
  static Row skillOf(int id) {
    return ConfigDataManager::find(
        ConfigData::CityBattleSkillConfig,
        ConfigDataManager::find(ConfigData::CityRewardConfig, id).cells<int>("castellanSkill").at(0));
  }
  // A lord has seen the player's legion fight for his city, and would rather have it beside him.
  void invite() {
    if (!world_.cast.leadsLegion()) return;
    for (auto& [id, city] : cities_) {
      if (city.isJoined && !isOwn(city) && city.vice.empty()) {
        city.invited = own();
        return tellInvited();
      }
    }
  }
  // Sends the prizes for the legion's places in the rankings of damage, if the player has fought there.
  void rewardLegion() {
    std::string places;
    std::vector<RewardItem> prizes;
    for (const auto& [id, city] : cities_) {
      const int rank = placeOf(own(), ranked(world_, city.legionDamage)).rank;
      const std::vector<RewardItem> some = prizesOf(row(id).num("rankingID"), rank);
      if (some.empty() || !city.isJoined) continue;
      places += std::string(places.empty() ? "" : "、") + std::string(row(id).text("name")) + "第" +
                std::to_string(rank) + "名";
      ::append(prizes, some);
    }
    mailPrizes(world_, "郡城争夺排名奖励", "贵盟在郡城争夺中战绩卓著：" + places + "。特奉上奖励。", summedUp(prizes));
  }
  // A war over a city begins. Of the last one only its holder is left, a chest that the player hasn't opened, and his
  // vote: that is for the next war that ends.
  void arm(int id, City& city) {
    Vote vote = city.vote;
    if (vote.isDecided && vote.rewardedAt == 0) {
      mailUntaken(world_, "郡城竞猜", voteReward());
      vote.rewardedAt = world_.now();
    }
    if (vote.isDecided && vote.at < player_.today.since()) vote = {};

    City next;
    static_cast<Holder&>(next) = city;
    next.before = city.legion;
    next.boss = bossOf(id).num("bossHp");
    next.wall = wallOf(id).num("wallHp");
    next.reward = city.reward == WAITS ? WAITS : NONE;
    next.vote = vote;
    city = next;
  }
  // The war over a city has ended: its lord has a title until the end of the next one and can use his skill anew, and
  // a vote for his legion wins.
  void settle(int id, City& city) {
    constexpr int firstTitle = 2;
    city.team = Json::array();
    if (city.isJoined) {
      if (city.reward == WAITS) mailUntaken(world_, "郡城争夺", chestOf(id));  // the chest of the last war
      city.reward = WAITS;
    }

    if (isLord(city)) {
      honour(world_, firstTitle + id - 1,
             nextOpening(world_, kActivity) + durationOf(world_, kActivity) - world_.now());
      city.skillUses = skillOf(id).num("useTimes");
    }

    const Cast::Legion* legion = world_.cast.legion(city.legion);
    const bool isNewlyDecided = city.vote.legion != 0 && !city.vote.isDecided;
    if (isNewlyDecided) city.vote.isDecided = true;
    if (isNewlyDecided && legion && std::stoll(legion->id) == city.vote.legion) {
      mailPrizes(world_, "郡城竞猜", "主公慧眼识英雄，猜中了" + std::string(row(id).text("name")) + "之主！",
                 ConfigDataManager::find(ConfigData::CityGuessConfig, 1).cells<RewardItem>("winReward"));
    }

    mourn(id, city);
  }
  static const std::vector<RewardItem>& voteReward() {  // for having voted at all, whoever wins
    return ConfigDataManager::find(ConfigData::CityGuessConfig, 1).cells<RewardItem>("failReward");
  }
  static Row row(int id) { return ConfigDataManager::find(ConfigData::CityBattleConfig, id); }
  static Row bossOf(int id) {
    return ConfigDataManager::find(ConfigData::CityBossConfig, {{"bossID", row(id).num("bossID")}});
  }
  static Row wallOf(int id) { return ConfigDataManager::find(ConfigData::CityWallConfig, row(id).num("wallID")); }
  static int64_t forceOf(Row guards) {
    return ConfigDataManager::find(ConfigData::MonsterGroupConfig, guards.num("mongroup")).num("force");
  }
  // The boss stands alone, with what others have left him of his health. An army only drives him back: he falls after
  // the given number of defeats.
  Army guards(int id, Defender what, int defeats) {
    if (what == WALL) return monsters(wallOf(id).num("mongroup"));
    const int64_t whole = bossOf(id).num("bossHp");
    const int64_t health = cities_[id].boss;
    Army army = monsters(bossOf(id).num("mongroup"));

    Troop boss = army.troops.at(0);
    boss.post = bossOf(id).num("bossIndex");
    boss.num = int(std::max<int64_t>(1, menIn(army.troops) * health / whole));
    army.troops = {boss};
    army.health = health;
    army.leavesAt = std::max<int64_t>(0, health - whole / defeats);
    return army;
  }
  std::string own() const { return player_.legionName(); }
  std::string name() const { return player_.name(); }
  bool isOwn(const City& city) const { return !own().empty() && city.legion == own(); }
  bool isLord(const City& city) const { return isOwn(city) && city.commander == name(); }
  int64_t left(int64_t until) const { return std::max<int64_t>(0, until - world_.now()); }
  int state() const {
    if (begins_ == 0) return TRUCE;
    return world_.now() < begins_ ? READY : BATTLE;
  }
  int levelOf(const std::string& legion) const {
    const Cast::Legion* found = world_.cast.legion(legion);
    return found ? found->level : 0;
  }
  // The legions that fight: the great ones, and the player's own if it is no weaker than they are.
  std::vector<std::pair<int64_t, const Cast::Legion*>> strongest() const {
    std::vector<std::pair<int64_t, const Cast::Legion*>> all;
    for (const Cast::Legion* legion : world_.cast.warring()) all.emplace_back(world_.cast.powerOf(*legion), legion);
    std::ranges::stable_sort(all, std::greater(), &std::pair<int64_t, const Cast::Legion*>::first);
    if (all.back().second == world_.cast.ownLegion() && !all.back().second->isGreat) all.pop_back();
    return all;
  }
  bool mayFight() const {
    const Cast::Legion* legion = world_.cast.ownLegion();
    return legion && std::ranges::count(strongest(), legion, &std::pair<int64_t, const Cast::Legion*>::second) > 0;
  }
  std::vector<const Cast::Person*> garrison(const City& city) const {
    auto all = world_.cast.othersOf(city.legion);
    all.resize(std::min<size_t>(2, all.size()));
    std::erase_if(all, [&](const Cast::Person* person) { return left(lookUpOrEmpty(city.resting, person->name)) > 0; });
    return all;
  }
  // The player's team has beaten a defender of the city, or somebody who stormed it.
  void beat(int id, const Cast::Person& who) {
    constexpr int64_t powerForAPoint = 100;
    City& city = cities_[id];
    city.damage[name()] += who.capacity / powerForAPoint;
    city.legionDamage[own()] += who.capacity / powerForAPoint;
    if (who.isIn(city.legion)) city.resting[who.name] = world_.now() + row(id).num("defendRest");
  }
  void tell(int id, int safeFor = 0) { world_.push(HOLDER_CHANGED, {{"rechangeTime", safeFor}, {"host", host(id)}}); }
  void tellDefenders(int id) { world_.push(DEFENDERS_CHANGED, {{"cityId", id}, {"defenderInfoes", defenders(id)}}); }
  void tellPlayersTeamFell(int id) {
    constexpr int hasFallen = 0;
    world_.push(DEFENDERS_CHANGED, {{"cityId", id}, {"defenderInfoes", defenders(id)}, {"actionType", hasFallen}});
  }

  // Storms one city after the other: somebody attacks who doesn't hold it.
  void storm() {
    if (state() != BATTLE) return;
    if (world_.isCatchingUp()) return;  // this war is long over when the player hears of it: nobody fights it
    next_ = world_.after(kStormPause, [this] { storm(); });
    int id = 1 + turn_ % int(cities_.size());
    ++turn_;
    City& city = cities_[id];
    if (left(city.safeUntil) > 0) return;

    std::vector<const Cast::Person*> others;
    for (const Cast::Person& person : world_.cast.others())
      if (person.legion && !person.isIn(city.legion) && !person.isIn(own())) others.push_back(&person);
    const Cast::Person& by = *others[size_t(turn_ * 7) % others.size()];

    bool meetsPlayer = city.boss == 0 && !city.team.empty();
    Defender whom = city.boss > 0 ? BOSS : WALL;
    constexpr int othersBlows = 10;
    Army defends =
        meetsPlayer ? inspired(playersArmy(world_, city.team), city.inspires) : guards(id, whom, othersBlows);
    FightResult result = fight({.type = BattleType::lord_city, .left = typicalArmy(by), .right = defends});
    int64_t battle = keepReport(world_, result);
    note(city, {by.name, by.legionName()}, {defends.name, meetsPlayer ? own() : ""}, result.won, battle);

    if (!meetsPlayer) return strike(id, by.name, by.legionName(), result);
    if (!result.won) return beat(id, by);
    city.team = Json::array();
    city.defendRest = world_.now() + row(id).num("defendRest");
    tellPlayersTeamFell(id);
  }
  // Somebody has struck the boss, or the wall, which falls with the tenth defeat.
  void strike(int id, const std::string& who, const std::string& legion, const FightResult& result) {
    City& city = cities_[id];
    bool isBoss = city.boss > 0;
    int64_t& health = isBoss ? city.boss : city.wall;
    int64_t damage = isBoss ? result.hurt : std::llround(wallOf(id).num("wallHp") * result.partFallen() / 10);
    damage = std::min(health, damage);
    health -= damage;

    constexpr int wallWeight = 10'000;  // a wall has 50 points of health, a boss has millions
    int64_t score = isBoss ? damage : damage * wallWeight;
    city.damage[who] += score;
    city.legionDamage[legion] += score;
    world_.pushState(HEALTH_CHANGED, {{"cityId", id}, {"bossNowHp", city.boss}, {"wallNowHp", city.wall}}, "cityId");
    if (isBoss && city.boss == 0) tellDefenders(id);
    if (isBoss || city.wall > 0) return;

    // The wall has fallen: the city has a new lord.
    int rest = row(id).num("rechangeTime");
    if (isOwn(city) || legion == own()) tellLegion(std::string(row(id).text("name")) + "被" + legion + "攻占");
    city.legion = legion;
    city.commander = who;
    city.vice.clear();
    city.viceCommander.clear();
    city.wall = wallOf(id).num("wallHp");
    city.team = Json::array();
    city.safeUntil = world_.now() + rest;
    city.skillUses = skillOf(id).num("useTimes");

    if (isOwn(city)) player_.did(Player::TAKE_LORD_CITY);
    tell(id, rest);
    tellDefenders(id);
  }
  void tellLegion(const std::string& what) {
    legionsOf(world_).reportWords(what);
    Json line = chatLine(world_, name(), ChatChannel::LEGION, what + "！");
    line.update({{"playerId", "0"}, {"name", noticeName}});
    sayInChannel(world_, line);
  }
  // The player's legion has lost the city in this war for good: he hears of it by mail, also when he was away.
  void mourn(int id, const City& city) {
    if (own().empty() || city.before != own() || isOwn(city)) return;
    const std::string place(row(id).text("name"));
    mailNews(world_, place + "失守", place + "在郡城争夺中被" + city.legion + "攻占。下次开战时，可与盟友一起收复。");
  }
  struct Side {
    std::string name, legion;  // no legion: the city's own guards
  };
  void note(City& city, const Side& attacker, const Side& defender, bool won, const Json& battleId) {
    constexpr int lost = 1;
    ++city.fights[attacker.name];
    ++city.fights[attacker.legion];
    if (!defender.legion.empty()) {
      ++city.fights[defender.name];
      ++city.fights[defender.legion];
    }

    Json report{{"battleId", battleId},
                {"result", won ? 0 : lost},
                {"time", world_.now()},
                {"attackerName", attacker.name},
                {"attackerLegionName", attacker.legion},
                {"defenderName", defender.name},
                {"defenderLegionName", defender.legion}};

    auto keep = [&report](std::deque<Json>& reports) {
      reports.push_front(report);
      if (reports.size() > kMostReports) reports.pop_back();
    };
    keep(city.reports);
    if (defender.name == name()) report["result"] = won ? lost : 0;  // his own reports tell how he has fared
    if (attacker.name == name() || defender.name == name()) keep(city.ownReports);
  }

  World& world_;
  Player& player_;
  std::map<int, City> cities_;
  int64_t begins_ = 0;  // when the battle begins; 0: there is peace
  int next_ = 0, turn_ = 0;
  Json toldSkills_;
};

}  // namespace

void addLordCityRules(World& world) {
  auto cities = std::make_shared<LordCities>(world);
  world.onActivity[kActivity].push_back([cities](bool isOpen) { cities->change(isOpen); });
  world.atLogin["cityBattleReward"] = [cities] { return cities->rewards(); };
  world.onLegionRenamed.push_back(
      [cities](const std::string& from, const std::string& to) { cities->renameLegion(from, to); });
  world.onLegionLeft.push_back(
      [cities](const std::string& legion, bool isGone) { cities->leaveLegion(legion, isGone); });
  world.player.onRenamed.push_back(
      [cities](const std::string& from, const std::string& to) { cities->renamePlayer(from, to); });
  world.player.sources.push_back([cities](Player::Bonuses& sum) { cities->help(sum); });

  world.on(GET_CITIES, [cities](const Json&) { return cities->list(); });
  world.on(GET_QUALIFIED_LEGIONS, [cities](const Json&) { return cities->qualified(); });

  world.atLogin[SKILLS_LEFT] = [cities] { return cities->skills(); };
  world.beforeLogin.push_back([cities] {
    cities->markSkillsTold();  // by the login
    cities->tellInvited();
  });
  world.afterEach.push_back([cities] { cities->tellSkills(); });
  world.on(USE_SKILL,
           [cities](const Json& request) { return cities->useSkill(request["typeId"], request["targetPlayerId"]); });

  // For requests that name a city. The answer is a message, or only its `rs`.
  auto about = [&world, cities](int command, auto answer) {
    world.on(command, [cities, answer](const Json& request) {
      constexpr int unknown = -1;
      City* city = cities->find(request);
      if (!city) return Json{{"rs", unknown}};
      if constexpr (std::is_same_v<decltype(answer(*city, request)), int>) {
        return Json{{"rs", answer(*city, request)}};
      } else {
        return Json(answer(*city, request));
      }
    });
  };
  constexpr int defence = 1;  // the kind of rest
  auto idOf = [](const Json& request) { return request["cityId"].get<int>(); };

  about(GET_CITY, [=](City&, const Json& r) { return Json{{"rs", 0}, {"host", cities->host(idOf(r))}}; });
  about(INVITE_VICE_LEGION, [=](City& city, const Json& r) { return cities->appoint(city, r["legionId"]); });
  about(BUY_BUFF, [=](City& city, const Json& r) { return cities->inspire(city, idOf(r), r["inspireId"]); });
  about(SET_DEFENCE_TEAM, [=](City& city, const Json& r) { return cities->defend(city, r["members"]); });
  about(VOTE, [=](City& city, const Json& r) { return cities->vote(city, r["legionId"]); });
  about(GET_VOTES, [=](City& city, const Json&) { return cities->votes(city); });
  about(TAKE_VOTE_REWARD, [=](City& city, const Json&) { return cities->rewardVote(city); });
  about(WITHDRAW_DEFENCE_TEAM, [=](City&, const Json& r) { return cities->withdraw(idOf(r)); });
  about(GET_DEFENDERS,
        [=](City&, const Json& r) { return Json{{"rs", 0}, {"defenderInfoes", cities->defenders(idOf(r))}}; });
  about(ATTACK_BOSS, [=](City&, const Json& r) { return cities->attack(idOf(r), BOSS, r); });
  about(ATTACK_WALL, [=](City&, const Json& r) { return cities->attack(idOf(r), WALL, r); });
  about(ATTACK_PLAYER, [=](City&, const Json& r) { return cities->attack(idOf(r), PLAYER, r); });
  about(BUY_OFF_REST, [=](City&, const Json& r) { return cities->buyOffRest(idOf(r), r["type"] == defence); });
  about(GET_OWN_REPORTS, [=](City& city, const Json&) { return LordCities::answerOf(city.ownReports); });
  about(GET_ALL_REPORTS, [=](City& city, const Json&) { return LordCities::answerOf(city.reports); });
  about(TAKE_CITY_REWARD, [=](City&, const Json& r) { return cities->reward(idOf(r)); });
  about(GET_PLAYER_RANKS, [=](City& city, const Json&) { return cities->ranks(city, LordCities::Rank::PLAYERS); });
  about(GET_LEGION_RANKS, [=](City& city, const Json&) { return cities->ranks(city, LordCities::Rank::LEGIONS); });
  about(GET_MEMBER_RANKS, [=](City& city, const Json&) { return cities->ranks(city, LordCities::Rank::MEMBERS); });
  about(GET_BUFFS, [=](City& city, const Json& r) { return cities->inspires(city, idOf(r)); });
  about(ANSWER_INVITATION, [=](City& city, const Json& r) { return cities->join(city, r["result"]); });
  about(GET_PLAYER_INFO, [=](City& city, const Json&) { return cities->ownState(city); });
}
