// The raid of the rebels: for some hours their armies stand on the world map, in three grades that appear one after the
// other. Whoever kills one scores; players and legions are ranked by it, and rewarded when the raid is over. Whether it
// runs, BattleActivityProxy knows.
#pragma once
#include <array>

#include "framework/table.h"
#include "game/proxy/basic_proxy.h"
#include "platform/core/rich_text.h"

struct RebelArmyInfo {
  enum State { ALIVE, DEAD, NOT_CREATE };
  int type = 0;                    // its grade, 1 to 3
  int level = -1, x = -1, y = -1;  // below 0: not known
  int state = ALIVE;
  int nowHp = 0;  // percent
  std::string killerName;
  FIELDS(type, level, x, y, state, nowHp, killerName)
};

struct RebelsKillInfo {
  int type = 0, num = 0;
  FIELDS(type, num)
};
using RebelsKills = std::vector<RebelsKillInfo>;

struct RebelsRankInfo {
  int rank = 0;  // below 0: no place in the ranking
  std::string name;
  RebelsKills killInfos;
  FIELDS(rank, name, killInfos)
};

enum class RebelsRank { PLAYER = 1, LEGION };

// The places of the player and his legion in the last raid, and whether their rewards were taken.
struct RebelsPreWeekInfo {
  enum Reward { NONE = -1, READY, TAKEN };
  int rs = 0, playerRewardState = NONE, legionRewardState = NONE;
  std::optional<RebelsRankInfo> playerRankInfos, legionRankInfos;
  FIELDS(rs, playerRewardState, legionRewardState, playerRankInfos, legionRankInfos)
};

namespace AppEvent {
inline constexpr Event<> PROXY_REBELS_ACTIVITY_INFO;
inline constexpr Event<> PROXY_REBELS_RANK_UPDATE;
inline constexpr Event<> PROXY_REBELS_REWARD_UPDATE;
inline constexpr Event<> PROXY_REBELS_REWARD_READY;  // a raid is just over, and its rewards can be taken
}  // namespace AppEvent

class RebelsProxy final : public BasicProxy {
 public:
  static constexpr int REBELS_TYPE_1 = 1, REBELS_TYPE_2 = 2, REBELS_TYPE_3 = 3;  // mob, elite, leader

  RebelsProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // The screens ask anew whenever they are shown.
  void askRaid() const { query<GET_RAID>(); }
  void askRanks() const { query<GET_RANKS>(); }
  void askLastRaid() const { query<GET_LAST_RAID>(); }
  bool takeReward(RebelsRank rank);

  bool isInActivity() const;
  int getAlreadyKill() const { return kills_; }  // how many rebels the player has killed in this raid
  int getMaxKill() const { return maxKills_; }   // how many he may kill in it
  int64_t getActivityRemainTime() const { return getRemainTime(RAID_END); }
  struct Appearance {  // the grade that appears next, and when
    int type = REBELS_TYPE_3;
    int64_t seconds = 0;  // 0: all have appeared
    bool operator==(const Appearance&) const = default;
  };
  Appearance getNextRebelsTypeAndAppearRemainTime() const;

  const std::vector<RebelArmyInfo>* getRebelsList(int type) const;  // null until the server has sent the raid
  int getAllKillNumByType(int type) const;                          // how many of the grade are still to be killed
  static Row kindOf(int type);                                      // the grade's row of ArmyGoDesignConfig

  // A ranking of players or of legions.
  struct Ranking {
    int own = 0;             // the place of the player or his legion; below 1: none
    RebelsKills kills = {};  // what he or his legion has killed
    std::optional<std::vector<RebelsRankInfo>> ranks = {};
  };
  // Before the answer the ranking has no `ranks`.
  const Ranking& getRanksData(RebelsRank rank) const { return rankings_[size_t(rank) - 1]; }
  const std::optional<RebelsPreWeekInfo>& getPreWeekInfo() const { return lastRaid_; }  // none before the answer
  int getRankRewardRedPointCount() const { return isRewardReady_; }
  static std::vector<Row> getRewardDataList(RebelsRank rank);  // rows of CRankingRewardConfig

  static int64_t getKillScoreByKillInfo(const RebelsKills& kills);
  static RichLine getRichTextInfoByKillInfo(const RebelsKills& kills);  // "5 / 0 / 2"

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_RAID = 400000,
    GET_RANKS = 400001,
    GET_LAST_RAID = 400002,
    TAKE_REWARD = 400003,
    REWARD_READY = 400004
  };

 private:
  struct Raid;
  struct Ranks;
  struct RewardTaken;
  // The countdowns until the raid ends and until a grade appears.
  static constexpr const char* RAID_END = "activityRemainTime";
  static std::string appearanceKey(int type) { return "rebelsAppearRemainTime" + std::to_string(type); }
  void onRefused() override { askLastRaid(); }
  void onRaid(const Raid& raid);
  void onRanks(const Ranks& ranks);
  void onRewardTaken(const RewardTaken& taken);
  void checkRewards();
  void setRewardReady(bool isReady);

  int kills_ = 0, maxKills_ = 0;
  std::optional<std::array<std::vector<RebelArmyInfo>, REBELS_TYPE_3>> armies_;
  std::array<Ranking, 2> rankings_;
  std::optional<RebelsPreWeekInfo> lastRaid_;
  bool isRewardReady_ = false;
};
