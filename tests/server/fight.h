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
  double strength = 1;           // a factor for the equipment of its general
  Player::Bonuses bonuses = {};  // what only this post has: chances, and the talents of heroes
};

struct Army {
  std::string name;
  int headIcon = 0;
  std::string playerId = "0";    // "0": no player's army
  int64_t team = 0;              // the id of a team of the player's that is away
  int initiative = 0;            // the army with more of it strikes first
  double strength = 1;           // a factor for heroes, sciences and the like
  Player::Bonuses bonuses = {};  // what else they give: chances, and damage that depends on the enemy and the place
  int vanguard = 0;              // the arm (`type` in ArmKindsConfig) that strikes before the others
  std::vector<Troop> troops = {};
  // For a guard who stands alone: his health, and how much of it is left when he leaves the field.
  int64_t health = 0, leavesAt = 0;
  int adviser = 0, adviserStar = 0;    // a row of CounsellorConfig, and its stars
  int warBook = 0;                     // the formation that the army's arms make, a row of WarBookFightConfig
  std::array<int, 2> warBookLevels{};  // levels of the formation's two skills
};
Army monsters(int group);          // a row of MonsterGroupConfig
enum class Heroes { LEAD, STAY };  // in some places heroes may not fight
// The player's army, from a list of TeamSlot. playersArmy() takes no more men than he has at home, armyAsListed() all
// that are listed.
Army playersArmy(World& world, const Json& slots, Heroes heroes = Heroes::LEAD);
Army armyAsListed(Player& player, const Json& slots, Heroes heroes = Heroes::LEAD);
// Somebody else's army: as many men, and of as good a grade, as his fighting power stands for.
Army typicalArmy(const Cast::Person& who);

struct FightOrder {
  int type = 0, subtype = 0;  // as in FightControlConfig, which also says how many of the fallen are lost
  Army left = {}, right = {};
  std::vector<RewardItem> rewards = {}, consolation = {};  // for the left: after a victory, and after a defeat
};

struct FightResult {
  bool won = false;  // the left has won
  int stars = 0;     // from 1 for heavy losses to 3 for light ones; 0 after a defeat
  std::vector<SoldierLoss> lost = {}, lostRight = {};
  int64_t killed = 0, killedByRight = 0;     // men that each side has killed, even if none of them is lost for good
  int64_t hurt = 0;                          // the health that the right side has lost
  std::vector<Troop> left = {}, right = {};  // the troops that still stand
  std::vector<RewardItem> gains = {};        // for the left; its leaders have raised the experience
  int64_t id = 0;                            // of the report; 0: it isn't kept
  double partFallen() const;                 // of the right side's men, from 0 to 1
  const FightOrder& order() const;
  Json report() const;  // message 50000, written anew each time: most fights are never looked at
  struct Course;
  std::shared_ptr<const Course> course = {};
};
FightResult fight(const FightOrder& order);

// For reports of a fight: what each post has lost of its men, with who still stands there, and an army's power.
int menIn(const std::vector<Troop>& troops);
int percentLeft(const Army& army, const std::vector<Troop>& standing);  // of its men
Json lossesOf(const Army& army, const std::vector<Troop>& standing);
Json warBookOf(const Army& army);   // null when it has none
int64_t powerOf(const Army& army);  // as MonsterGroupConfig and the players' sorties count it

// A fight that can be seen again. What the player loses and wins in a fight of his own comes when he has seen its end.
struct KeptFight {
  std::function<Json()> report = {};
  std::function<void()> onSeen = {};
  void end() {  // nothing follows from it twice
    if (auto seen = std::exchange(onSeen, {})) seen();
  }
};
// By the reports' ids: the last hundred, and as many of the player's own of today.
struct KeptFights : std::map<int64_t, KeptFight> {};
// Who answers the request of a fight (50000), by its type (game/battle_type.h): most do it with showFight().
struct FightRules : std::map<int, World::Rule> {};

int64_t keepReport(World& world, FightResult& result);     // returns the report's id, and counts the kills
void countKills(World& world, const FightResult& result);  // the player's, for a fight whose report isn't kept

// Answers with the report of the player's own fight. `after` is what else follows from it.
Json showFight(World& world, const FightOrder& order, const Json& request,
               const std::function<void(const FightResult&)>& after = {});
Json showFight(World& world, FightResult result, const Json& request,
               const std::function<void(const FightResult&)>& after = {});
