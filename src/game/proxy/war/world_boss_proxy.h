// The world boss: for a while everybody attacks the same giant, again and again, each with a team saved for that. Each
// boss is known by the id of his activity. Attacks, inspires and the rest are about the boss who was asked for last.
//
//   proxy<WorldBossProxy>().askBoss(activityId);             // then PROXY_WORLDBOSS_SHOW_VIEW
//   const WorldBossInfo* boss = proxy<WorldBossProxy>().getBossInfoById(activityId);
#pragma once
#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"

struct WorldBossInfo {
  enum State { OVER, PREPARING, FIGHTING };
  int activityId = 0, state = OVER;
  int endActivityTime = 0;  // seconds that the fight takes altogether
  std::string name;
  int bossIcon = 0, monsterId = 0;  // bossIcon: his figure and head
  int64_t totalHp = 0, nowHp = 0;
  int64_t myDamage = 0;
  int myRank = 0;                       // 0 or below: the player has none
  int autoFight = 0;                    // 1: the player's team attacks by itself
  std::vector<std::string> killerName;  // for each of his six health bars the player who has emptied it
  int teamIcon = 0;                     // ModelGroConfig: how the player's team looks
  FIELDS(activityId, state, endActivityTime, name, bossIcon, monsterId, totalHp, nowHp, myDamage, myRank, autoFight,
         killerName, teamIcon)
};

struct BossHitInfo {
  int icon = 0;  // ModelGroConfig
  int64_t damage = 0;
  std::string name;
  FIELDS(icon, damage, name)
};

struct BossRankInfo {
  int rank = 0;
  std::string name;
  int level = 0;
  int64_t damage = 0;
  FIELDS(rank, name, level, damage)
};
struct BossRanks {
  int rs = 0;
  std::vector<BossRankInfo> ranks;
  int rankId = 0;  // the prizes: rankingreward of CRankingRewardConfig
  FIELDS(rs, ranks, rankId)
};

namespace AppEvent {
inline constexpr Event<ResultAnswer> PROXY_WORLDBOSS_SHOW_VIEW;  // with `rs` other than 0 the boss isn't there
inline constexpr Event<ResultAnswer> PROXY_WORLDBOSS_SHOW_MYATTACK;
inline constexpr Event<std::vector<BossHitInfo>> PROXY_WORLDBOSS_UPDATE_BOSSINFO;
struct BossEnd {
  bool isKill = false;  // otherwise the boss's time is over
};
inline constexpr Event<BossEnd> PROXY_WORLDBOSS_BOSS_DIED;
inline constexpr Event<BossRanks> PROXY_WORLDBOSS_UPDATE_RANKVIEW;
inline constexpr Event<> PROXY_WORLDBOSS_UPDATE_AUTOBATTLE;   // the server has set it, or refused to
inline constexpr Event<> PROXY_WORLDBOSS_UPDATE_INSPIREVIEW;  // the player has bought a level
inline constexpr Event<> PROXY_WORLDBOSS_CANCEL_COLDDOWN;
}  // namespace AppEvent

class WorldBossProxy final : public BasicProxy {
 public:
  WorldBossProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  static bool isOpenOrSay();  // whether the player has the level for the boss; if not, he is told which he needs

  void askBoss(int activityId);
  const WorldBossInfo* getBossInfoById(int activityId) const;
  int getStateById(int activityId) const;
  // Seconds until the fight begins, until it ends, and until the player may attack again.
  int64_t getStartTime(int activityId) const { return getRemainTime(startKey(activityId)); }
  int64_t getEndTime(int activityId) const { return getRemainTime(endKey(activityId)); }
  int64_t getColdDown(int activityId) const { return getRemainTime(pauseKey(activityId)); }
  void watch(bool on) const;  // only players who watch get everybody's attacks

  bool attack() { return request<ATTACK>(); }
  bool cancelColdDown();
  bool setAutoBattle(bool on);
  bool saveTeam(const TeamSlots& members);
  void askRanks() const;

  // What strengthens the player's team against the boss: the bought level of each type (InspireConfig).
  const std::map<int, int>& getInspireDataById(int activityId) const;
  int getInspireLevelByType(int activityId, int type) const;
  bool buyInspire(int type);

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_BOSS = 320000,
    ATTACK = 320001,
    BUY_INSPIRE = 320002,
    SAVE_TEAM = 320003,
    HITS_CAME = 320004,
    BOSS_GONE = 320005,
    GET_RANKS = 320006,
    WATCH = 320007,
    SET_AUTO_BATTLE = 320008,
    END_PAUSE = 320009
  };

 private:
  struct BossAnswer;
  struct AttackAnswer;
  struct HitsPush;
  struct EndPush;
  struct Inspire {
    int activityId = 0, type = 0;
  };
  void onRefused() override { askBoss(currentActivityId_); }
  static std::string startKey(int id) { return "BattleActivityTimeKeyread" + std::to_string(id); }
  static std::string endKey(int id) { return "BattleActivityTimeKeyend" + std::to_string(id); }
  static std::string pauseKey(int id) { return "coldDownTimeKey" + std::to_string(id); }
  void onBoss(const BossAnswer& answer);
  void storeBoss(const BossAnswer& answer);
  void onAttack(const AttackAnswer& answer);
  void onHits(const HitsPush& push);
  void onBossGone(const EndPush& push);
  void onStartDue(int activityId);
  void onEndDue(int activityId);
  void closeActivity(int activityId) const;
  WorldBossInfo* currentBoss();

  int currentActivityId_ = 0;                   // the activity that was asked for last
  std::map<int, WorldBossInfo> bosses_;         // by activity
  std::map<int, std::map<int, int>> inspires_;  // by activity: the levels, by type
};
