// The players' rank lists, and who holds the world's resource points.
#pragma once
#include "game/proxy/basic_proxy.h"

struct PowerRankInfo {
  int rank = 0;  // from 1 on; 0: the player has none
  std::string name;
  int level = 0;
  int64_t rankValue = 0;
  Id playerId;
  std::string legionName;
  FIELDS(rank, name, level, rankValue, playerId, legionName)
};
struct RankListInfo {
  int typeId = 0;  // 1: ranks by fighting power; for others see rank_module.cpp
  std::vector<PowerRankInfo> powerRankInfo;
  std::optional<PowerRankInfo> myRank;
  FIELDS(typeId, powerRankInfo, myRank)
};
struct WorldResRankInfo {
  struct Player {
    std::string name;
    Id playerId;
    FIELDS(name, playerId)
  };
  int type = 0, lv = 0;
  std::vector<Player> rankPlayerInfos;
  FIELDS(type, lv, rankPlayerInfos)
};

namespace AppEvent {
inline constexpr Event<> PROXY_RANK_INFO_UPDATE;
inline constexpr Event<> PROXY_RESRANK_INFO_UPDATE;
}  // namespace AppEvent

class RankProxy final : public BasicProxy {
 public:
  RankProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  void askForRanks();  // only if the known ones are five minutes old
  void askForResRanks() const { query<ASK_RESOURCE_RANKS>(); }
  // Null before the server has told any list. A list that it has left out is there, but empty.
  const RankListInfo* getRankList(int typeId);
  const std::optional<std::vector<WorldResRankInfo>>& getResRankInfo() const { return resRanks_; }

  enum Command { ASK_RANKS = 210000, ASK_RESOURCE_RANKS = 210001 };

 private:
  void setRanks(std::vector<RankListInfo> lists);
  void setResRanks(std::vector<WorldResRankInfo> points);
  std::optional<std::map<int, RankListInfo>> ranks_;
  int64_t lastRefreshTime_ = 0;  // in Unix seconds; 0: the rankings are to be asked for again
  std::optional<std::vector<WorldResRankInfo>> resRanks_;
};
