// The player's tasks: the story's main tasks, the daily ones and those of the day's activity, and the military exploits.
// The HUD's task tips name the current main tasks and lead to the place where they are done.
#pragma once
#include "framework/table.h"
#include "game/effect_turn.h"
#include "game/proxy/basic_proxy.h"

struct TaskInfo {
  enum Family { MAIN = 1, DAILY, ACTIVITY, EXPLOIT };  // tableType
  // FINISHED: the reward waits. Tasks of the day's activity have none to take: FINISHED and DONE, which only they can
  // be, both mean that they are over.
  enum State { RUNNING = 0, FINISHED = 1, DONE = 2, REWARDED = 3 };
  enum Line { MAIN_LINE = 1, BRANCH, FEATS };  // of main tasks
  enum Goal {                                  // `stype` of main tasks
    WIN_STAGE = 10,
    RESEARCH = 20,
    FILL_LINEUP = 38,
    BEAT_BANDITS = 41,
    BUILD = 44,
    TRAIN_SOLDIERS = 45,
    WIN_EXPEDITION = 46,
    JOIN_LEGION = 47,
    BUILD_FIELDS = 49
  };

  int tableType = 0, typeId = 0, num = 0, state = 0;
  int accept = 0;  // 1: the daily task that the player has chosen
  int finishTimes = 0;
  int64_t completionTime = 0;  // of an exploit: when it was last done
  FIELDS(tableType, typeId, num, state, accept, finishTimes, completionTime)

  Row conf = {};  // by the model: its row in the table of its family

  bool operator==(const TaskInfo& o) const { return tableType == o.tableType && typeId == o.typeId; }
  int line() const { return conf.num("type"); }
  int goal() const { return conf.num("stype"); }
  int target() const { return conf.num("finishcond2"); }
  bool isReached() const { return num >= target(); }  // by the count; `state` tells whether the reward waits
  bool isWhole() const;     // there is nothing to count, as with a stage to win or a legion to join
  bool isOpen() const;      // of a family whose tasks open with the player's level
  int banditLevel() const;  // of the weakest bandits that a main task asks for
  int science() const;      // that it asks for, or 0
};

// A row of ActiveMissionConfig with what the player has done for it today.
struct ExploitTask {
  enum State { OPEN, DONE, LOCKED } state{};
  Row conf = {};
  TaskInfo task = {};
  bool operator==(const ExploitTask& o) const { return conf == o.conf; }
  bool isEndless() const { return conf.num("finishNum") == 0; }
};

namespace AppEvent {
inline constexpr Event<> PROXY_TASK_INFO_UPDATE;
}  // namespace AppEvent

class TaskProxy final : public BasicProxy {
 public:
  TaskProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void onReconnect() override;
  void resetAttr() override;
  void resetCountSyncData() override;

  // Main tasks in the order of the task screen: by line, the finished ones of a line first.
  const std::vector<TaskInfo>& getMainTaskList() const { return main_; }
  std::vector<std::vector<TaskInfo>> getMainTaskList2() const;       // by line; none is empty
  const TaskInfo* getMainTaskListByType(TaskInfo::Line line) const;  // the current one
  Row getOpenMainTask() const;  // of MainMissionConfig: what the main line asks for now; none once it is done
  // False while a main task asks the player to join a legion. Only then does HeroPokedexModule tell the server that it
  // was opened.
  bool getHeroMissionFlag() const;
  int getCont1() const;  // rewards that wait

  // The day's tasks.
  enum class DailyStatus { NONE, RUNNING, FINISHED };  // of the accepted one
  const std::vector<TaskInfo>& getDailyTaskList() const { return daily_; }
  DailyStatus getDailyStatus() const;
  int getDailyFinishNumber() const { return dailyNum_; }
  const std::vector<TaskInfo>& getActiveTaskList() const { return active_; }
  int getActiveID() const { return activeId_; }  // the box to be taken next; past the last one when all are taken
  bool getActiveState() const;                   // whether it can be taken

  // Military exploits, here a kind of task (战功任务), and the boxes for their points. MapMilitaryProxy has another score
  // of that name, with boxes of its own. A higher level has other boxes, but of each place in their row the player can
  // take only one a day. `box` is the id of a row in ActiveMissionRewardConfig.
  std::vector<ExploitTask> getItemsData() const;    // what can be done first
  std::vector<Row> getConfigByPlayerLevel() const;  // the boxes
  int64_t getExploitValue() const;
  int getCont2() const;  // boxes that wait
  const std::vector<int>& getExploitHasget() const { return exploitBoxes_; }
  bool isExploitBoxTaken(int box) const;

  // Asks the server.
  bool takeReward(const TaskInfo& task);
  // REFRESH brings other tasks. Once the player has done five in a day, only RESET does, which costs more.
  enum class DailyAction { ACCEPT = 1, GIVE_UP, RESET, REFRESH, FINISH };
  static constexpr int DAILY_PRICE = 5;   // gold, to refresh the tasks or to finish one at once
  static constexpr int RESET_PRICE = 25;  // gold
  // What a daily task brings beside the rewards of its row.
  static constexpr int dailyExperience(int level, int stars) { return (500 + 25 * level) * (5 + stars) / 5; }
  bool changeDaily(DailyAction action, int typeId = 0);
  bool takeActiveBox() { return askGift<190003>(); }
  bool takeExploitBox(int box);

  // The way to a task's place.
  void lead(const TaskInfo& task);
  void follow(const TaskInfo& task);  // the same; some tasks of the main line ask at their end whether to go back
  static bool isUnderWay(const TaskInfo& task);  // what it asks for is being built, or trained
  const std::optional<TaskInfo>& getMainTaskGuide() const { return guided_; }
  struct Stage {
    int chapter = 0, place = 0;
  };
  Stage getGuideDungeonInfo() const { return stage_; }  // of the campaign, that the last task led to
  // For the barracks' wheel and the academy's list: the task that led the player there asks for one of their soldiers or
  // sciences.
  const std::optional<TaskInfo>& getBarrackRecruitGuide() const { return recruit_; }
  void clearBarrackRecruitGuide() { recruit_.reset(); }

 private:
  struct List;
  void onRefused() override { look<190000>(); }
  void listenToAnswers();
  void merge(const List& list);
  void rankMain(std::vector<TaskInfo> all);
  void rankDaily(std::vector<TaskInfo> all);
  void rankActive(std::vector<TaskInfo> all);
  void raiseActiveID(int next, int taken);
  void clearLists();
  void notify();

  void onProgress();
  void showFinished(const Row& task, const EffectTurn& turn);

  std::vector<TaskInfo> main_, daily_, active_;
  std::map<int, TaskInfo> exploits_;
  std::vector<int> exploitBoxes_;
  int dailyNum_ = 0, activeId_ = 1;

  std::optional<TaskInfo> guided_, recruit_;
  bool isGuiding_ = false;
  Stage stage_;
};
