// The world boss: for a while everybody attacks the same giant, again and again, each with a team saved for that. What the
// server tells of him comes with his activity's id; attacks, inspires and the rest are about the one asked for last.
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
  int bossIcon = 0, monsterId = 0;  // his figure and head, and who he is
  int64_t totalHp = 0, nowHp = 0;
  int64_t myDamage = 0;
  int myRank = 0;  // 0 or below: none
  int autoFight = 0;
  std::vector<std::string> killerName;  // of each of his six bars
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
inline constexpr Event<ResultAnswer> PROXY_WORLDBOSS_SHOW_VIEW;  // the boss, or that he isn't there
inline constexpr Event<ResultAnswer> PROXY_WORLDBOSS_SHOW_MYATTACK;
inline constexpr Event<std::vector<BossHitInfo>> PROXY_WORLDBOSS_UPDATE_BOSSINFO;
struct BossEnd {
  bool isKill = false;  // otherwise his time is over
};
inline constexpr Event<BossEnd> PROXY_WORLDBOSS_BOSS_DIED;
inline constexpr Event<BossRanks> PROXY_WORLDBOSS_UPDATE_RANKVIEW;
inline constexpr Event<> PROXY_WORLDBOSS_UPDATE_AUTOBATTLE;   // or refused
inline constexpr Event<> PROXY_WORLDBOSS_UPDATE_INSPIREVIEW;  // a level was bought
inline constexpr Event<> PROXY_WORLDBOSS_CANCEL_COLDDOWN;
}  // namespace AppEvent

class WorldBossProxy final : public BasicProxy {
 public:
  WorldBossProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  static bool isOpenOrSay();

  void askBoss(int activityId);
  const WorldBossInfo* getBossInfoById(int activityId) const;
  int getStateById(int activityId) const;
  int64_t getStartTime(int activityId) const { return getRemainTime(startKey(activityId)); }  // seconds until then
  int64_t getEndTime(int activityId) const { return getRemainTime(endKey(activityId)); }
  int64_t getColdDown(int activityId) const { return getRemainTime(pauseKey(activityId)); }  // until the next attack
  void watch(bool on) const;  // only those who watch are told of everybody's attacks

  bool attack() { return ask<320001>(); }
  bool cancelColdDown();
  bool setAutoBattle(bool on);
  bool saveTeam(const TeamSlots& members);
  void askRanks() const;

  // What strengthens the player's team against the boss, by InspireConfig.
  const std::map<int, int>& getInspireDataById(int activityId) const;  // levels
  int getInspireLevelByType(int activityId, int type) const;
  bool buyInspire(int type);

 private:
  struct BossAnswer;
  struct AttackAnswer;
  struct HitsPush;
  struct EndPush;
  struct Inspire {
    int activityId = 0, type = 0;
  };
  void onRefused() override { askBoss(asked_); }
  static std::string startKey(int id) { return "BattleActivityTimeKeyread" + std::to_string(id); }
  static std::string endKey(int id) { return "BattleActivityTimeKeyend" + std::to_string(id); }
  static std::string pauseKey(int id) { return "coldDownTimeKey" + std::to_string(id); }
  void onBoss(const BossAnswer& answer);
  void onAttack(const AttackAnswer& answer);
  void onHits(const HitsPush& push);
  void onEnd(const EndPush& push);
  void onStartDue(const std::vector<int>& activities);
  void onEndDue(const std::vector<int>& activities);
  void endActivity(int activityId) const;
  WorldBossInfo* current();

  int asked_ = 0;  // the activity
  std::map<int, WorldBossInfo> bosses_;
  std::map<int, std::map<int, int>> inspires_;
};
