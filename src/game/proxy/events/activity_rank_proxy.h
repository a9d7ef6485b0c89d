// The rankings of limited activities, as the server has told them last.
#pragma once
#include "game/proxy/basic_proxy.h"

// A place in the ranking of an activity or a battle.
struct ActivityRankInfo {
  int rank = 0;  // 0: none
  std::string name = {};
  int level = 0;
  int64_t rankValue = 0;
  FIELDS(rank, name, level, rankValue)
};
struct ActivityRanking {
  std::vector<ActivityRankInfo> activityRankInfos;
  ActivityRankInfo myRankInfo;
  FIELDS(activityRankInfos, myRankInfo)
};

namespace AppEvent {
inline constexpr Event<int> PROXY_UPDATE_ACTIVITY_RANK;  // the activity whose ranking has come
}

class ActivityRankProxy final : public BasicProxy {
 public:
  ActivityRankProxy();
  void resetAttr() override;
  void askRanking(int activityId);
  const ActivityRanking* getRankInfoById(int activityId) const;  // null before the server has told it
  ActivityRankInfo getOwnPlace(int activityId) const;

  // What the server is asked.
  enum Command { GET_RANKING = 230019 };

 private:
  std::map<int, ActivityRanking> rankings_;
};
