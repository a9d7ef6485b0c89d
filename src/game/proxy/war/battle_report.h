// A fight as the server reports it, to the last blow. The client works nothing of it out.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/id.h"
#include "game/game_power_config.h"
#include "platform/core/fields.h"

// An `index` is a place on the field: 11 to 16 for the troops on the left, 21 to 26 on the right, 19 and 29 for the
// advisers.
struct BattleBuff {
  int id = 0;         // BuffConfig
  int lastRound = 0;  // above 0: the buff lasts; otherwise it ends
  FIELDS(id, lastRound)
};
struct BattlePuppet {
  struct Attr {
    int index = 0;
    int64_t hp = 0;
    int num = 0;  // how many soldiers; 0: nobody stands there
    std::string name;
    int modelList = 0;  // a single model, by its modelID in ModelGroConfig
    int heroId = 0, star = 0;
    std::vector<BattleBuff> buffs;  // those that the troop has from the start
    FIELDS(index, hp, num, name, modelList, heroId, star, buffs)
  };
  Attr attr;
  FIELDS(attr)
};

// RefrainHurt: the blow comes from an arm that is strong against the other. AddHpHurt: it heals.
enum class HurtType : int { NormalHurt = 1, CritHurt, DodgeHurt, RefrainHurt, AddHpHurt };

struct BattleBlood {
  HurtType state = HurtType::NormalHurt;
  int64_t delta = 0;  // health that the target loses; below 0: that it gains
  FIELDS(state, delta)
};
struct BattleTarget {
  int index = 0, num = 0;  // soldiers left
  std::vector<BattleBlood> bloods;
  FIELDS(index, num, bloods)
};
struct RoleBuffs {
  struct Change {
    static constexpr int HP = 2;   // the `key` of the health
    int key = 0;                   // which attribute has changed
    int64_t value = 0, delta = 0;  // delta: by how much; below 0 it is a loss
    int num = 0;                   // soldiers left
    FIELDS(key, value, delta, num)
  };
  int index = 0;
  std::vector<BattleBuff> buffs;
  std::vector<Change> attrMaps;  // the attributes that have changed
  FIELDS(index, buffs, attrMaps)
};
struct BattleRound {
  int index = 0;
  int skillId = 0;  // FightShowConfig; 0: the troop does nothing
  std::vector<BattleTarget> targets;
  std::vector<RoleBuffs> startRoleBuffs, hitRoleBuffs, endRoleBuffs;
  FIELDS(index, skillId, targets, startRoleBuffs, hitRoleBuffs, endRoleBuffs)
};

struct WarBookFight {
  int talentActivateId = 0;  // WarBookSequence
  int warBookFightId = 0;    // WarBookFightConfig
  int skillLevel1 = 0, skillLevel2 = 0;
  FIELDS(talentActivateId, warBookFightId, skillLevel1, skillLevel2)
};

struct BattleRecord {
  int64_t id = 0;
  int type = 0;  // BattleType
  int bgIcon = 0;
  std::string leftName, rightName;
  int firstL = 0, firstR = 0;  // the armies' first-attack values
  int headIconL = 0, headIconR = 0;
  Id headIdL, headIdR;  // the players' ids
  std::optional<WarBookFight> warBookFightL, warBookFightR;
  int totalSoldierNum = 0, loseSoldierPercent = 0;  // how many soldiers the left side had, and which share of them fell
  int dodgePercent = 0, critPercent = 0;            // how many of all blows, of both sides, were dodged or critical
  struct Reward {
    int star = 0;
    std::vector<RewardItem> rewardInfo;
    FIELDS(star, rewardInfo)
  } reward;
  std::vector<BattlePuppet> puppets;
  std::vector<BattleRound> rounds;
  FIELDS(id, type, bgIcon, leftName, rightName, firstL, firstR, headIconL, headIconR, headIdL, headIdR, warBookFightL,
         warBookFightR, totalSoldierNum, loseSoldierPercent, dodgePercent, critPercent, reward, puppets, rounds)
};

struct BattleReport {
  // Any other result means that the player watches others fight: he is shown no result, and the server needn't know
  // when he has seen the end.
  enum Result { LEFT_WON = 0, RIGHT_WON = 1 };
  int rc = 0;           // the Result; below 0: the fight was refused
  int saveTraffic = 0;  // 1: the player doesn't want to watch
  int failed = 0;       // 1: nobody of the player's army is left
  int64_t damage = 0;   // done to the world boss
  int type = 0;         // BattleType; the same as battle.type
  BattleRecord battle = {};
  FIELDS(rc, saveTraffic, failed, damage, type, battle)

  bool hasResult() const { return rc == LEFT_WON || rc == RIGHT_WON; }
  // Whether the rounds are shown. Otherwise the screen shows the result at once.
  bool isWatched() const { return saveTraffic != 1 || !hasResult(); }
};
