// What the legion's members do for it together, day by day and week by week, and the news that it makes.
#pragma once
#include "game/proxy/basic_proxy.h"

struct LegionTaskEntry {
  int id = 0;      // LegionTaskConfig
  int num = 0;     // how far the legion has come towards the next completion
  int finish = 0;  // how often it has completed the task
  FIELDS(id, num, finish)
};
struct LegionTaskRankEntry {
  int rank = 0;
  std::string name = {};
  int level = 0;
  int64_t capacity = 0;
  int performance = 0;  // points that the member has won by the tasks
  FIELDS(rank, name, level, capacity, performance)
};
struct LegionTaskInfo {
  std::vector<LegionTaskEntry> taskList = {};
  int dayNum = 0, myNum = 0;                       // points of today: the legion's, and the player's own
  int weekNum = 0, rank = 0;                       // the legion's points of this week, and its rank by them
  std::vector<LegionTaskRankEntry> rankInfo = {};  // the legion's members
  FIELDS(taskList, dayNum, weekNum, myNum, rank, rankInfo)
};

struct LegionNewsInfo {
  enum Kind { ARMY = 1, PEOPLE, HONOUR };  // ARMY: members' fights with other players
  // The smalltype of what people have done. IN_WORDS: `buildup` says it.
  enum Deed { ATTACKED = 1, REWARDED, JOINED, LEFT, EXPELLED, HANDED_OVER, APPOINTED, IN_WORDS, ALLOTTED };
  struct Party {
    std::string name = {}, legionName = {};
    FIELDS(name, legionName)
  };
  int64_t time = 0;
  int bigtype = 0, smalltype = 0;
  Party info1 = {};     // the member whom the news is about
  Party info2 = {};     // his opponent, or the member who expelled him, made him leader or gave him spoils
  int result = 0;       // 1: the member has won
  int64_t loseNum = 0;  // resources that a lost fight has cost
  int honorType = 0;    // 1: the news is about meleeBattleRank; 2: about occupyTownNum
  int meleeBattleRank = 0, occupyTownNum = 0;
  std::string itemNameAndNum = {};
  int dungoeId = 0;  // LegionEventConfig
  std::string job = {}, buildup = {};
  FIELDS(time, bigtype, smalltype, info1, info2, result, loseNum, honorType, meleeBattleRank, occupyTownNum,
         itemNameAndNum, dungoeId, job, buildup)
};

namespace AppEvent {
inline constexpr Event<> PROXY_LEGION_TASKINFO_UPDATE;
inline constexpr Event<> PROXY_LEGION_ADVICE_INFO_UPDATE;
}  // namespace AppEvent

class LegionTaskProxy final : public BasicProxy {
 public:
  static constexpr int refreshTime = 300;  // seconds

  LegionTaskProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;
  static int getOpenLevel();  // the level that a legion needs to have tasks

  void askTasks() const { query<GET_TASKS>(); }
  void askTasksIfOld() const;  // if the last answer is older than refreshTime
  const std::optional<LegionTaskInfo>& getLegionTaskInfo() const { return tasks_; }

  void askNews() const { query<GET_NEWS>(); }
  std::optional<std::vector<LegionNewsInfo>> getNews(LegionNewsInfo::Kind kind) const;  // the newest first

  // What the server is asked.
  enum Command { GET_NEWS = 220300, GET_TASKS = 590000 };

 private:
  void onTasks(const LegionTaskInfo& info);

  std::optional<LegionTaskInfo> tasks_;
  std::optional<double> tasksTime_;  // when the tasks last came, by Clock::seconds; none: not since the login
  std::optional<std::vector<LegionNewsInfo>> news_;
};
