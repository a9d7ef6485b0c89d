// The war of the legions: sign-up, a short wait, then rounds in which the legions' fighters meet, until one legion is
// left. It is fought out when it begins, and told round after round.
#include <random>

#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "server/fight.h"
#include "server/modules/social/news.h"
#include "server/ranking.h"

namespace {

using State = LegionMeleeInfo::State;
using enum LegionMeleeInfo::State;
using enum LegionWarActor;
using enum LegionWarProxy::Command;

enum Refusal { NOT_NOW = -1, NO_LEGION = -2, RESTS = -3 };
enum Report { PLAIN_FIGHT = 1, ELIMINATION, DECISION };
constexpr int kKind = int(ServerAction::LEGION_WAR);
constexpr int kRest = 60;  // seconds after signing off
constexpr int kRankingOfFighters = 14, kRankingOfLegions = 9;
constexpr int kSignUpLasts = 120, kWaitLasts = 20, kRoundLasts = 10;  // seconds
constexpr int kMostRounds = 12;
constexpr size_t kMostReports = 20;

class LegionWar {
 public:
  explicit LegionWar(World& world) : world_(world), player_(world.player) {}

  void open(bool isOpen) {
    world_.cancel(next_);
    if (!isOpen) return enter(NONE, 0, {});

    for (auto& list : reports_) list = Json::array();
    openedAt_ = world_.now();
    team_ = Json::array();
    wins_.clear();
    fallen_.clear();
    standing_.clear();
    ahead_.clear();
    round_ = 0;
    isWatched_ = false;

    tellAll(world_, News::LEGION_WAR_CALLS);
    enter(SIGN_UP, kSignUpLasts, [this] {
      enter(WAITING, kWaitLasts, [this] {
        muster();
        tellAll(world_, News::LEGION_WAR_BEGINS);
        enter(BATTLE, 0, {});
        playRound();
      });
    });
  }

  Json status() {
    return {{"rs", 0},
            {"legionMelee",
             {{"state", state_},
              {"nextStateTime", left(until_)},
              {"nextDate", nextOpening(world_, kKind)},
              {"enrollCoolTime", left(restsUntil_)},
              {"isEnroll", int(!team_.empty())},
              {"legionEnrollNum", fighters()}}}};
  }
  Json members() {
    if (legion().empty()) return {{"rs", NO_LEGION}};
    Json list = Json::array();
    for (const Cast::Person* person : world_.cast.othersOf(legion())) {
      list.push_back(person->as({"name", "level", "capacity"}));
      list.back()["enrollTime"] = openedAt_;
    }
    if (!team_.empty()) {
      list.push_back(world_.cast.self().as({"name", "level"}));
      list.back().update({{"capacity", power_}, {"enrollTime", signedAt_}});
    }
    return {{"rs", 0}, {"allMemberNum", world_.cast.membersOf(legion()).size()}, {"memberInfos", list}};
  }
  Json legions() {
    Json list = Json::array();
    for (const Cast::Legion* legion : world_.cast.warring()) {
      if (int fighters = fightersOf(*legion)) {
        list.push_back({{"name", legion->name},
                        {"level", legion->level},
                        {"memberNum", fighters},
                        {"capacity", powerOf(legion->name)}});
      }
    }
    return {{"rs", 0}, {"legionInfos", list}};
  }

  Json signUp(const Json& request) {
    constexpr int cancels = 1;
    if (legion().empty()) return {{"rs", NO_LEGION}};
    if (state_ != SIGN_UP) return {{"rs", NOT_NOW}};
    bool signsOff = request["type"] == cancels;
    if (!signsOff && left(restsUntil_) > 0) return {{"rs", RESTS}};

    team_ = signsOff ? Json::array() : request["fightInfos"];
    power_ = number(request["fightTeamCapacity"]);
    signedAt_ = world_.now();
    restsUntil_ = signsOff ? world_.now() + kRest : 0;
    return {{"rs", 0}, {"isEnroll", int(!team_.empty())}, {"enrollCoolTime", left(restsUntil_)}};
  }
  Json team() { return {{"rs", 0}, {"fightInfos", team_}}; }

  Json field() {
    if (state_ != BATTLE && round_ == 0) return {{"rs", NOT_NOW}};
    isWatched_ = true;
    return {{"rs", 0},
            {"allReportInfos", reports_[0]},
            {"legionReportInfos", reports_[1]},
            {"personalReportInfos", reports_[2]},
            {"combatProgress", progress()}};
  }
  // The places in the war: fighters by their wins, legions by how long they last.
  enum class Of { FIGHTERS, LEGIONS };
  std::vector<Place> places(Of which) const {
    const bool ofLegions = which == Of::LEGIONS;
    Scores wins;
    for (auto& [fighter, count] : wins_) wins[ofLegions ? fighter.second : fighter.first] += count;
    if (!ofLegions) return ranked(world_, wins);

    std::vector<std::string> legions;
    for (const auto& [legion, fighters] : standing_)
      if (fighters > 0) legions.push_back(legion);
    std::ranges::stable_sort(legions, std::greater(),
                             [this](const std::string& legion) { return standing_.at(legion); });
    legions.insert(legions.end(), fallen_.rbegin(), fallen_.rend());

    std::vector<Place> list;
    for (const std::string& legion : legions) list.push_back({int(list.size()) + 1, legion, wins[legion]});
    return list;
  }
  Json ranks(Of which) {
    const bool ofLegions = which == Of::LEGIONS;
    std::string self = ofLegions ? legion() : player_.name();
    Json list = Json::array(), own{{"name", self}, {"capacity", self.empty() ? 0 : powerOf(self)}};

    for (const Place& place : places(which)) {
      const Cast::Legion* legion = ofLegions ? world_.cast.legion(place.name) : nullptr;
      list.push_back({{"rank", place.rank},
                      {"name", place.name},
                      {"wins", place.score},
                      {"memberNum", legion ? fightersOf(*legion) : 0},
                      {"capacity", powerOf(place.name)}});
      if (place.name == self) own = list.back();
    }

    Row prizes =
        ConfigDataManager::find(ConfigData::CurrentRankingConfig, ofLegions ? kRankingOfLegions : kRankingOfFighters);
    return {{"rs", 0}, {"rankingreward", prizes.num("rankingreward")}, {"memberInfos", list}, {"myInfos", own}};
  }
  void renamePlayer(const std::string& from, const std::string& to) {
    renameIn("playerName", from, to);
    if (auto own = wins_.extract({from, side_})) {
      own.key().first = to;
      wins_.insert(std::move(own));
    }
    for (Fight& fight : ahead_)
      if (fight.winner.first == from) fight.winner.first = to;
  }
  void renameLegion(const std::string& from, const std::string& to) {
    renameIn("legionName", from, to);
    renameKey(standing_, from, to);
    std::ranges::replace(fallen_, from, to);

    std::map<std::pair<std::string, std::string>, int> wins;
    for (const auto& [who, count] : wins_) wins[{who.first, who.second == from ? to : who.second}] = count;
    wins_ = wins;

    for (Fight& fight : ahead_) {
      for (std::string* name : {&fight.winner.second, &fight.loser})
        if (*name == from) *name = to;
    }
    if (side_ == from) side_ = to;
  }
  // A player who leaves his legion before the battle doesn't fight in it.
  void leaveLegion() {
    if (state_ != BATTLE) team_ = Json::array();
  }
  Json replay(int battleId) {
    constexpr int unknown = -1, watched = 2;
    const KeptFight* battle = lookUp(world_.shared.of<KeptFights>(), battleId);
    if (!battle) return {{"rs", unknown}};

    Json report = battle->report();
    report["rc"] = watched;
    world_.push(BattleProxy::FIGHT, report);
    return {{"rs", 0}};
  }

 private:
  // The fighting power of a player, or of a whole legion.
  int64_t powerOf(const std::string& who) const {
    if (!team_.empty() && who == player_.name()) return power_;
    if (const Cast::Person* person = world_.cast.find(who)) return person->capacity;
    int64_t sum = who == legion() && !team_.empty() ? power_ : 0;
    for (const Cast::Person* member : world_.cast.othersOf(who)) sum += member->capacity;
    return sum;
  }
  // All fight, but the player only if he has signed up.
  int fightersOf(const Cast::Legion& legion) const {
    return int(world_.cast.othersOf(legion.name).size()) + int(&legion == world_.cast.ownLegion() && !team_.empty());
  }
  int fighters() const {
    int all = 0;
    for (const Cast::Legion* legion : world_.cast.warring()) all += fightersOf(*legion);
    return all;
  }
  struct Fighter {
    std::string legion;
    Army army;
    int wins = 0;
    int men = menIn(army.troops);  // as many as he had at first
  };
  struct Fight {
    Json report;
    FightResult result;
    std::pair<std::string, std::string> winner;  // the winner and his legion
    std::string loser;                           // the loser's legion
  };

  int64_t left(int64_t until) const { return std::max<int64_t>(0, until - world_.now()); }
  std::string legion() const { return player_.legionName(); }
  Json progress() const {
    using Progress = LegionWarCombatProgress;
    return {{"showState", state_ == BATTLE ? Progress::COUNTDOWN : Progress::ROUNDS},
            {"totalRound", round_},
            {"allRound", allRounds_},
            {"roundTime", state_ == BATTLE ? left(until_) : 0}};
  }

  void enter(State state, int seconds, std::function<void()> then) {
    state_ = state;
    until_ = world_.now() + seconds;
    activityOf(world_, kKind)["realState"] = state;
    world_.pushState(WAR_STATE_CHANGED, {{"activityState", state}});
    if (then) next_ = world_.after(seconds, std::move(then));
  }

  void muster() {
    std::vector<Fighter> fighters;
    for (const Cast::Legion* legion : world_.cast.warring()) {
      for (const Cast::Person* person : world_.cast.othersOf(legion->name))
        fighters.push_back({legion->name, typicalArmy(*person)});
    }

    if (!team_.empty()) {
      side_ = legion();
      fighters.push_back({side_, playersArmy(world_, team_)});
      player_.did(Player::LEGION_WAR);
    }

    std::ranges::shuffle(fighters, luck_);
    for (const Fighter& fighter : fighters) ++standing_[fighter.legion];
    if (team_.empty() && world_.isCatchingUp()) return;  // nobody was there to see the war

    auto isOther = [&](const Fighter& fighter) { return fighter.legion != fighters.front().legion; };
    while (std::ranges::any_of(fighters, isOther)) {
      const auto other = std::ranges::find_if(fighters, isOther);
      Fighter attacker = std::move(fighters.front());
      Fighter defender = std::move(*other);
      fighters.erase(other);
      fighters.erase(fighters.begin());
      fighters.push_back(fightOut(attacker, defender));
    }
    allRounds_ = std::min(kMostRounds, int(ahead_.size()));
  }
  // The winner of a fight goes on with the men who are left to him.
  Fighter fightOut(Fighter& attacker, Fighter& defender) {
    FightResult result = fight({.type = BattleType::qunxiong, .left = attacker.army, .right = defender.army});
    Fighter& winner = result.won ? attacker : defender;
    Fighter& loser = result.won ? defender : attacker;
    const std::vector<Troop>& standing = result.won ? result.left : result.right;

    std::erase_if(winner.army.troops, [&](Troop& troop) {
      auto left = std::ranges::find(standing, troop.post, &Troop::post);
      if (left != standing.end()) troop.num = left->num;
      return left == standing.end();
    });
    ++winner.wins;

    auto side = [&winner](const Fighter& f) {
      const int percent = &f == &winner ? std::max(1, menIn(f.army.troops) * 100 / std::max(1, f.men)) : 0;
      return Json{
          {"legionName", f.legion}, {"playerName", f.army.name}, {"playerId", f.army.playerId}, {"percent", percent}};
    };

    Json report{{"attackTeam", side(attacker)},
                {"defendTeam", side(defender)},
                {"wins", result.won ? winner.wins : 0}};  // wins in a row of the attacker
    ahead_.push_back({report, result, {winner.army.name, winner.legion}, loser.legion});
    return winner;
  }

  void playRound() {
    if (ahead_.empty()) return finish();
    const size_t roundsLeft = size_t(allRounds_ - round_);
    ++round_;
    const size_t fights = (ahead_.size() + roundsLeft - 1) / roundsLeft;  // each round has about as many
    for (size_t i = 0; i < fights; ++i) tellFight();

    if (ahead_.empty()) return finish();
    until_ = world_.now() + kRoundLasts;
    next_ = world_.after(kRoundLasts, [this] { playRound(); });
    tellProgress();
  }
  void tellProgress() const {
    if (isWatched_) world_.push(ROUND_CHANGED, {{"combatProgress", progress()}});
  }

  // The war is over: if the player has fought, he gets his prizes, and so does his legion.
  void finish() {
    enter(NONE, 0, {});
    tellProgress();
    const std::vector<Place> legions = places(Of::LEGIONS);
    if (!legions.empty()) tellAll(world_, News::LEGION_WAR_WON, {legions.front().name});
    if (team_.empty()) return;
    mailPlace(world_, "同盟混战个人战绩", kRankingOfFighters, placeOf(player_.name(), places(Of::FIGHTERS)).rank);
    mailPlace(world_, "同盟混战同盟战绩", kRankingOfLegions, placeOf(side_, legions).rank);
  }

  void tellFight() {
    Fight fight = std::move(ahead_.front());
    ahead_.pop_front();
    ++wins_[fight.winner];
    Json& info = fight.report;
    info["time"] = world_.now();
    info["battleId"] = keepReport(world_, fight.result);

    auto takesPart = [&info](const char* field, const Json& who) {
      return info["attackTeam"][field] == who || info["defendTeam"][field] == who;
    };
    LegionWarActor actor = OTHERS;
    if (!legion().empty() && takesPart("legionName", legion())) actor = OWN_LEGION;
    if (takesPart("playerId", player_.info["playerId"])) actor = SELF;

    Json report{{"type", PLAIN_FIGHT}, {"fightInfo", info}};
    int& standing = standing_[fight.loser];
    --standing;
    if (standing == 0) {
      fallen_.push_back(fight.loser);
      const char* beaten = info["wins"] == 0 ? "attackTeam" : "defendTeam";
      report["type"] = ahead_.empty() ? DECISION : ELIMINATION;
      report["eliminateInfo"] = {{"legionName", fight.loser},
                                 {"playerName", info[beaten]["playerName"]},
                                 {"rank", placeOf(fight.loser, places(Of::LEGIONS)).rank},
                                 {"time", world_.now()}};
      if (ahead_.empty()) report["winnerLegionInfo"] = {{"legionName", fight.winner.second}, {"time", world_.now()}};
    }

    // `wins` are the attacker's, but the defender's if that is the player or one of his legion.
    const Json& defender = info["defendTeam"];
    bool isDefence = false;
    if (actor == SELF) isDefence = defender["playerId"] == player_.info["playerId"];
    if (actor == OWN_LEGION) isDefence = defender["legionName"] == legion();
    const bool hasDefenderWon = info["wins"] == 0;
    if (isDefence) report["fightInfo"]["wins"] = hasDefenderWon ? wins_[fight.winner] : 0;

    // All fights, those of his legion, and his own: his own stand in each list.
    for (int list = 0; list < int(actor); ++list) {
      reports_[list].insert(reports_[list].begin(), report);
      if (reports_[list].size() > kMostReports) reports_[list].erase(reports_[list].size() - 1);
    }

    if (isWatched_) world_.push(REPORT_CAME, {{"type", actor}, {"reportInfos", report}});
  }

  void renameIn(const char* field, const std::string& from, const std::string& to) {
    auto change = [&](Json& part) {
      if (part.value(field, "") == from) part[field] = to;
    };
    for (Fight& fight : ahead_)
      for (const char* side : {"attackTeam", "defendTeam"}) change(fight.report[side]);
    for (Json& list : reports_) {
      for (Json& report : list) {
        for (const char* side : {"attackTeam", "defendTeam"}) change(report["fightInfo"][side]);
        for (const char* part : {"eliminateInfo", "winnerLegionInfo"})
          if (report.contains(part)) change(report[part]);
      }
    }
  }

  World& world_;
  Player& player_;
  std::minstd_rand luck_;
  State state_ = NONE;
  int64_t until_ = 0;       // when the state or the round ends
  int64_t restsUntil_ = 0;  // when the player can sign up again, after he has signed off
  int64_t power_ = 0;       // of the player's team
  int64_t openedAt_ = 0, signedAt_ = 0;
  int next_ = 0, round_ = 0, allRounds_ = 0;
  bool isWatched_ = false;                                   // the player has been on the field
  std::string side_;                                         // the side on which he fights
  std::deque<Fight> ahead_;                                  // fights that were not told yet
  std::map<std::string, int> standing_;                      // fighters who still stand, by legion
  std::vector<std::string> fallen_;                          // legions that are out, the first one first
  std::map<std::pair<std::string, std::string>, int> wins_;  // by fighter and his legion
  Json team_ = Json::array();
  Json reports_[3] = {Json::array(), Json::array(), Json::array()};
};

}  // namespace

void addLegionWarRules(World& world) {
  auto war = std::make_shared<LegionWar>(world);
  world.onActivity[kKind].push_back([war](bool isOpen) { war->open(isOpen); });
  world.player.onRenamed.push_back(
      [war](const std::string& from, const std::string& to) { war->renamePlayer(from, to); });
  world.onLegionRenamed.push_back(
      [war](const std::string& from, const std::string& to) { war->renameLegion(from, to); });
  world.onLegionLeft.push_back([war](const std::string&, bool) { war->leaveLegion(); });

  world.on(GET_STATUS, [war](const Json&) { return war->status(); });
  world.on(GET_MEMBERS, [war](const Json&) { return war->members(); });
  world.on(GET_LEGIONS, [war](const Json&) { return war->legions(); });
  world.on(SIGN_UP_OR_OFF, [war](const Json& request) { return war->signUp(request); });
  world.on(GET_TEAM, [war](const Json&) { return war->team(); });
  world.on(ENTER_FIELD, [war](const Json&) { return war->field(); });
  world.on(GET_MEMBER_RANKS, [war](const Json&) { return war->ranks(LegionWar::Of::FIGHTERS); });
  world.on(GET_LEGION_RANKS, [war](const Json&) { return war->ranks(LegionWar::Of::LEGIONS); });
  world.on(GET_FIGHT, [war](const Json& request) { return war->replay(request["battleId"]); });
}
