// The arena: one ladder of the whole cast with the player on it. Whoever wins takes the place of whom he has beaten.
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/battle_type.h"
#include "game/proxy/war/arena_proxy.h"
#include "server/modules/army/power.h"
#include "server/modules/army/teams.h"
#include "server/modules/social/news.h"
#include "server/ranking.h"

namespace {

using ReportType = ArenaReportDetail::Type;
using enum ArenaReportDetail::Type;
using enum ArenaProxy::Command;

using Power = PlayerPowerDefine;
enum Refusal {
  NO_TEAM = -1,
  NO_TIMES = -2,
  PAUSES = -3,
  NO_GOLD = -4,
  NO_REWARD = -5,
  NO_SCORE = -6,
  OUT_OF_DATE = -8
};
constexpr int kDailyChallenges = 5, kPauseSeconds = 300, kRivalsSeconds = 1800;
constexpr size_t kRivals = 6, kMostReports = 20;
constexpr const Cast::Person* kPlayer = nullptr;  // stands for the player, on the ladder and in fights

struct Today {
  int left = kDailyChallenges;  // of the free challenges
  int bought = 0;               // how many more the player has bought
};

constexpr PlayerPart STANDING{"areaInfo"};

class Arena {
 public:
  explicit Arena(World& world) : world_(world), player_(world.player), hadTeam_(!team().empty()) {
    for (const Cast::Person* person : world.cast.byPower()) ladder_.push_back(person);
    const Json& known = player_.part(STANDING);
    int rank = known.is_object() ? known.value("lasttimes", 0) : 0;  // "lasttimes" is the rank for the last rewards
    size_t place = rank > 0 ? std::min(size_t(rank) - 1, ladder_.size()) : ladder_.size();
    ladder_.insert(ladder_.begin() + int(place), kPlayer);
    goOn();

    if (!known.is_object()) return;
    today() = {known.value("challengetimes", kDailyChallenges), known.value("buytimes", 0)};
    reward_ = known.value("lastReward", 0);
    wins_ = known.value("wintimes", 0);
    lastRank_ = rank > 0 ? rank : -1;
  }

  Json info() {
    if (team().empty()) return {{"rs", NO_TEAM}};
    Json rivals = Json::array();
    size_t first = place() >= kRivals ? place() + 1 - kRivals : 0;
    // The last one first: the client has to put them in order.
    for (size_t i = std::min(first + kRivals, ladder_.size()); i-- > first;) {
      Json rival = person(ladder_[i]).as({"playerId", "name", "level"});
      rival["rank"] = i + 1;
      rival["capity"] = powerOf(ladder_[i]);
      rivals.push_back(rival);
    }

    return {{"rs", 0},
            {"challengetimes", challengesLeft()},
            {"buytimes", today().bought},
            {"money", price()},
            {"lastReward", reward_},
            {"remainTime", std::max<int64_t>(0, pauseEnd_ - world_.now())},
            {"nextRefreshTime", kRivalsSeconds - world_.now() % kRivalsSeconds},
            {"wintimes", wins_},
            {"lasttimes", lastRank_},
            {"fightInfos", rivals}};
  }

  int challenge(size_t rank) {
    if (team().empty()) return NO_TEAM;
    if (challengesLeft() <= 0) return NO_TIMES;
    if (pauseEnd_ > world_.now()) return PAUSES;
    if (rank < 1 || rank > ladder_.size() || rank == place() + 1) return OUT_OF_DATE;
    rival_ = ladder_[rank - 1];
    return 0;
  }

  Json fight(const Json& request) {
    const Cast::Person* rival = std::exchange(rival_, nullptr);
    FightOrder order{.type = BattleType::arena, .left = playersArmy(world_, team())};
    if (rival) order.right = typicalArmy(*rival);  // showFight() refuses a fight against nobody
    order.rewards = {score(60), {GamePowerConfig::Resource, Power::POWER_tael, 8000}};
    order.consolation = {score(20)};

    Json report = showFight(world_, order, request, [this, rival, order](const FightResult& result) {
      announce(rival, order, result);
      if (result.won) {
        climb(rival);
        world_.player.did(Player::WIN_ARENA);
      }
      world_.push(OWN_REPORT_CAME, {{"perInfos", write({ATTACK, kPlayer, rival}, order, result)}});
      world_.push(REPORTS_CAME, {{"allInfos", Json::array({write({OF_OTHERS, kPlayer, rival}, order, result)})}});
    });
    if (report["rc"] < 0) return report;

    int& left = today().left > 0 ? today().left : paidLeft_;
    --left;
    world_.player.did(Player::ARENA);
    pauseEnd_ = world_.now() + kPauseSeconds;
    return report;
  }

  Json buy() {
    if (!player_.payGold(price())) return {{"rs", NO_GOLD}};
    ++paidLeft_;
    ++today().bought;
    return {{"rs", 0}, {"challengetimes", challengesLeft()}, {"money", price()}};
  }
  int endPause() {
    if (!player_.payGold(TimeUtils::getTimeCost(pauseEnd_ - world_.now()))) return NO_GOLD;
    pauseEnd_ = 0;
    return 0;
  }
  int buyGoods(int id) {
    Row row = ConfigDataManager::find(ConfigData::ArenaShopConfig, id);
    if (!row || !player_.pay({{GamePowerConfig::Resource, Power::POWER_arenaGrade, row.num("scoreprice")}}))
      return NO_SCORE;
    player_.add({row.num("type"), row.num("typeID"), row.num("num")});
    return 0;
  }
  int takeReward() {
    if (reward_ != ArenaInfo::READY) return NO_REWARD;
    reward_ = ArenaInfo::TAKEN;
    player_.add(rewards());
    return 0;
  }

  // ---- reports

  Json reports() {
    if (!hasLooked_) addPastFights();
    hasLooked_ = true;
    return {{"rs", 0}, {"perInfos", own_}, {"allInfos", all_}};
  }
  Json report(int64_t id) {
    constexpr int unknown = -1;
    for (Json* list : {&own_, &all_})
      if (Json* report = list->lookUp("id", id)) (*report)["isRead"] = ArenaReportInfo::READ;

    auto found = details_.find(id);
    return found == details_.end() ? Json{{"rs", unknown}} : Json{{"rs", 0}, {"infos", found->second}};
  }
  void remove(const Json& ids) {
    Json left = Json::array();
    for (const Json& report : own_)
      if (std::ranges::none_of(ids, [&report](const Json& id) { return number(id) == report["id"]; }))
        left.push_back(report);
    own_ = left;
  }

  void endDay() {
    if (team().empty() || !isOpen()) return;
    if (reward_ == ArenaInfo::READY) mailUntaken(world_, "演武场", rewards());
    lastRank_ = int(place()) + 1;
    reward_ = ArenaInfo::READY;
  }

 private:
  bool isOpen() const {
    constexpr int place = 13;
    Row building = BuildingConfig::place({BuildingTypeConfig::ARENA, place});
    return player_.attr(Power::POWER_level) >= building.num("condition");
  }
  Today& today() const { return player_.today.of<Today>(); }
  int challengesLeft() const { return today().left + paidLeft_; }
  std::vector<RewardItem> rewards() const {  // those for the last day's rank
    std::vector<RewardItem> all;
    for (Row row : ConfigDataManager::table(ConfigData::ArenaRewardConfig)) {
      if (row.num("rankmin") <= lastRank_ && lastRank_ <= row.num("ranmax"))
        append(all, fixedRewards(row.cells<int>("fixreward")));
    }
    return all;
  }
  static RewardItem score(int num) { return {GamePowerConfig::Resource, Power::POWER_arenaGrade, num}; }
  Json team() const { return keptTeam(player_, SavedTeam::ARENA); }
  size_t place() const { return size_t(std::ranges::find(ladder_, kPlayer) - ladder_.begin()); }
  const Cast::Person& person(const Cast::Person* who) const { return who ? *who : world_.cast.self(); }
  int64_t powerOf(const Cast::Person* who) const {
    if (who) return who->capacity;
    return int64_t(OwnPower(player_).ofTeam(playersArmy(world_, team()), Heroes::LEAD));
  }
  int price() const {
    Row row = ConfigDataManager::find(ConfigData::ArenaPriceConfig, today().bought + 1);
    return row ? row.num("goldprice") : 100;
  }
  void climb(const Cast::Person* rival) {
    ++wins_;
    auto own = std::ranges::find(ladder_, kPlayer);
    auto other = std::ranges::find(ladder_, rival);
    if (other < own) std::iter_swap(own, other);
  }

  struct Fight {
    ReportType type;
    const Cast::Person* attacker;
    const Cast::Person* defender;
    int ago = 0;  // seconds; 0: it takes place now
  };
  // Two of the ladder fight, and whoever has won takes the other's place. Returns the fight's line for the lists of
  // reports; null when one of the two has no team.
  Json fightOut(const Fight& who) {
    FightOrder order{.type = BattleType::arena, .left = armyOf(who.attacker), .right = armyOf(who.defender)};
    if (order.left.troops.empty() || order.right.troops.empty()) return {};

    FightResult result = ::fight(order);
    keepReport(world_, result);
    if (who.ago == 0) announce(who.defender, order, result);
    Json line = write(who, order, result);
    if (who.ago == 0 && result.won)
      std::iter_swap(std::ranges::find(ladder_, who.attacker), std::ranges::find(ladder_, who.defender));
    return line;
  }
  // A challenge to one of the first three: everybody hears how it went.
  void announce(const Cast::Person* defender, const FightOrder& order, const FightResult& result) {
    constexpr int topPlaces = 3;
    if (std::ranges::find(ladder_, defender) - ladder_.begin() >= topPlaces) return;
    const auto& [winner, loser] = result.won ? std::tie(order.left, order.right) : std::tie(order.right, order.left);
    tellAll(world_, result.won ? News::ARENA_WON : News::ARENA_HELD, {winner.name, loser.name});
  }
  // Each time there is a new list of rivals, one of them has challenged the one above him.
  void goOn() {
    world_.after(kRivalsSeconds - world_.now() % kRivalsSeconds, [this] {
      const size_t place = 1 + turn_ % (ladder_.size() - 1);
      ++turn_;
      const Cast::Person* by = ladder_[place];
      const Cast::Person* above = ladder_[place - 1];

      if (by && (above || isOpen()) && !world_.isCatchingUp()) {
        if (Json line = fightOut({above ? OF_OTHERS : DEFENCE, by, above}); !line.is_null()) {
          if (above) {
            world_.push(REPORTS_CAME, {{"allInfos", Json::array({line})}});
          } else {
            world_.push(OWN_REPORT_CAME, {{"perInfos", line}});
          }
        }
      }
      goOn();
    });
  }
  // Fights from before the player looked: the strong among themselves, and his neighbours against him if he was there.
  void addPastFights() {
    size_t own = place();
    for (size_t i = 8; i > 0; --i)
      if (ladder_[i] && ladder_[i - 1]) fightOut({OF_OTHERS, ladder_[i], ladder_[i - 1], int(i) * 2700});
    if (!hadTeam_) return;
    if (own + 1 < ladder_.size()) fightOut({DEFENCE, ladder_[own + 1], kPlayer, 5400});
    if (own > 0) fightOut({DEFENCE, ladder_[own - 1], kPlayer, 1500});
  }
  Army armyOf(const Cast::Person* who) { return who ? typicalArmy(*who) : playersArmy(world_, team()); }

  Json side(const Army& army, const std::vector<Troop>& standing, const Cast::Person* who) const {
    Json side{{"name", army.name},
              {"team", person(who).legionName()},
              {"teamCapacit", powerOf(who)},
              {"lostInfo", lossesOf(army, standing)}};
    if (army.adviser) {
      side["typeid"] = army.adviser;
      side["level"] = army.adviserStar;
    }
    if (army.warBook) side["warBookFight"] = warBookOf(army);
    return side;
  }
  // Writes the report of a fight. Returns the line that the list has for it.
  Json write(const Fight& who, const FightOrder& order, const FightResult& result) {
    constexpr int won = 1, lost = 2;
    auto [type, attacker, defender, ago] = who;
    int64_t time = world_.now() - ago;
    Json detail{{"id", ++lastId_},
                {"type", int(type)},
                {"battleId", result.id},
                {"result", result.won ? won : lost},
                {"time", time},
                {"first", order.right.initiative > order.left.initiative ? 1 : 0},
                {"reward", type == ATTACK ? Json(result.gains) : Json::array()},
                {"attack", side(order.left, result.left, attacker)},
                {"protect", side(order.right, result.right, defender)}};
    details_[lastId_] = detail;

    // The list tells whether the player has won, the report whether the attacker has.
    const bool isSuccess = type == DEFENCE ? !result.won : result.won;
    Json line{{"id", lastId_},
              {"time", time},
              {"isRead", ArenaReportInfo::UNREAD},
              {"attack", order.left.name},
              {"protect", order.right.name},
              {"type", int(type)},
              {"result", isSuccess ? won : lost}};

    Json& list = type == OF_OTHERS ? all_ : own_;
    list.insert(std::ranges::find_if(list, [time](const Json& report) { return report["time"] <= time; }), line);
    if (list.size() > kMostReports) list.erase(list.size() - 1);
    return line;
  }

  World& world_;
  Player& player_;
  const bool hadTeam_;                       // the player was in the arena before this world
  std::vector<const Cast::Person*> ladder_;  // the best one first
  const Cast::Person* rival_ = nullptr;      // whom the player has challenged
  int paidLeft_ = 0;                         // challenges that he has bought and not used
  int reward_ = ArenaInfo::NO_REWARD, wins_ = 0, lastRank_ = -1;
  int64_t pauseEnd_ = 0, lastId_ = 0;
  size_t turn_ = 0;
  bool hasLooked_ = false;                          // the player has asked for the reports
  Json own_ = Json::array(), all_ = Json::array();  // reports, the newest first
  std::map<int64_t, Json> details_;
};

}  // namespace

void addArenaRules(World& world) {
  auto arena = std::make_shared<Arena>(world);
  world.onDayOver.push_back([arena] { arena->endDay(); });
  world.atLogin[STANDING] = [arena] { return arena->info(); };
  world.shared.of<FightRules>()[BattleType::arena] = [arena](const Json& request) { return arena->fight(request); };

  world.on(GET_INFO, [arena](const Json&) { return Json{{"areaInfo", arena->info()}}; });
  world.on(CHALLENGE, [=](const Json& request) { return result(arena->challenge(request["rank"])); });
  world.on(BUY_CHALLENGE, [arena](const Json&) { return arena->buy(); });
  world.on(BUY_GOODS, [=](const Json& request) { return result(arena->buyGoods(request["id"])); });
  world.on(TAKE_REWARD, [=](const Json&) { return result(arena->takeReward()); });
  world.on(END_PAUSE, [=](const Json&) { return result(arena->endPause()); });
  world.on(GET_REPORTS, [arena](const Json&) { return arena->reports(); });
  world.on(GET_REPORT, [arena](const Json& request) { return arena->report(number(request["id"])); });
  world.on(DELETE_REPORTS, [=](const Json& request) {
    arena->remove(request["id"]);
    return result(0);
  });
}
