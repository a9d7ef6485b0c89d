// The players' rank lists, and who holds the world's resource points.
#pragma once
#include "game/proxy/basic_proxy.h"

struct PowerRankInfo {
  int rank = 0;  // 0: none
  std::string name;
  int level = 0;
  int64_t rankValue = 0;
  Id playerId;
  std::string legionName;
  FIELDS(rank, name, level, rankValue, playerId, legionName)
};
struct RankListInfo {
  int typeId = 0;  // what the list ranks by: 1 is fighting power, rank_module.cpp has the others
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

  void askForRanks();  // at most every five minutes: until then, the known ones must do
  void askForResRanks() const { look<210001>(); }
  const RankListInfo* getRankList(int typeId);  // none before the server has told any; empty if it left this one out
  const std::optional<std::vector<WorldResRankInfo>>& getResRankInfo() const { return resRanks_; }

 private:
  void setRanks(std::vector<RankListInfo> lists);
  void setResRanks(std::vector<WorldResRankInfo> points);
  std::optional<std::map<int, RankListInfo>> ranks_;
  int64_t lastRefreshTime_ = 0;
  std::optional<std::vector<WorldResRankInfo>> resRanks_;
};
