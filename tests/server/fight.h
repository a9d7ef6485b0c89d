// One rule for every fight: two armies go in; the report that the client plays and what each side has lost come out.
//
//   FightResult result = fight({.type = BattleType::kill, .left = playersArmy(world, request["infos"]), .right = monsters(3001)});
//   int64_t battleId = keepReport(world, result);      // can be seen again from now on (160005)
//   world.player.lose(result.lost);
//
// A fight that the player watches at once is showFight(): its losses and gains come when he has seen the end.
#pragma once
#include "server/world.h"

struct Troop {
  int post = 0;    // 1 to 3 in front, 4 to 6 behind them
  int typeId = 0;  // a soldier kind, or from 1000 on a row of MonsterConfig
  int num = 0;
  int heroId = 0;
  double strength = 1;           // what its general's equipment adds
  Player::Bonuses bonuses = {};  // what else it has before the others: chances, and the talents of heroes
};

struct Army {
  std::string name;
  int headIcon = 0;
  std::string playerId = "0";    // of a player's army
  int first = 0;                 // who has more of it strikes first
  double strength = 1;           // what heroes, sciences and the like add
  Player::Bonuses bonuses = {};  // what else they give: chances, and damage that depends on the enemy and the place
  int vanguard = 0;              // the arm that strikes before the others
  std::vector<Troop> troops = {};
  int adviser = 0, adviserStar = 0;    // CounsellorConfig
  int warBook = 0;                     // the formation that its arms make, of WarBookFightConfig
  std::array<int, 2> warBookLevels{};  // of its two skills
};
Army monsters(int group);                                                         // MonsterGroupConfig
enum class Heroes { LEAD, STAY };                                                 // in some places they may not fight
Army playersArmy(World& world, const Json& infos, Heroes heroes = Heroes::LEAD);  // of TeamSlots; only men at home
Army ownArmy(Player& player, const Json& slots, Heroes heroes = Heroes::LEAD);    // the same, wherever his men are
Army playersArmy(const Cast::Person& who);  // as many men, and of as good a grade, as his fighting power tells

struct FightOrder {
  int type = 0, subtype = 0;  // as in FightControlConfig, which also says how many of the fallen are lost
  Army left = {}, right = {};
  std::vector<RewardItem> rewards = {}, consolation = {};  // of a victory on the left, and of a defeat
};

struct FightResult {
  bool won = false;  // by the left
  int stars = 0;     // 3 with hardly any losses
  std::vector<SoldierLoss> lost = {}, lostRight = {};
  int64_t killed = 0, killedByRight = 0;     // men of the other side, also where nobody is lost for good
  std::vector<Troop> left = {}, right = {};  // who still stands
  std::vector<RewardItem> gains = {};        // of the left, with what its leaders add to the experience
  int64_t id = 0;                            // of its report, when that is kept
  const FightOrder& order() const;
  Json report() const;  // 50000, written anew each time: most fights are never looked at
  struct Course;
  std::shared_ptr<const Course> course = {};
};
FightResult fight(const FightOrder& order);

// For reports of a fight: what each post has lost of its men, with who still stands there, and an army's power.
Json lossesOf(const Army& army, const std::vector<Troop>& standing);
Json warBookOf(const Army& army);   // null when it has none
int64_t powerOf(const Army& army);  // as MonsterGroupConfig and the players' sorties count it

int64_t keepReport(World& world, FightResult& result);     // its id
void countKills(World& world, const FightResult& result);  // the player's, if it was his; keepReport() does it, too

// The player's own fight, whose report he gets as the answer. `after` is what else follows from it.
Json showFight(World& world, const FightOrder& order, const Json& request,
               const std::function<void(const FightResult&)>& after = {});
