// The player's tasks: the story's main tasks, the daily ones and those of the day's activity, and the military exploits.
// The HUD's task tips name the current main tasks and lead to the place where they are done.
#pragma once
#include "framework/table.h"
#include "game/effect_turn.h"
#include "game/proxy/basic_proxy.h"

struct TaskInfo {
  enum Family { MAIN = 1, DAILY, ACTIVITY, EXPLOIT };
  // FINISHED: the reward waits. Tasks of the day's activity have none to take: for them FINISHED and DONE, a state that
  // only they have, both mean that they are over.
  enum State { RUNNING = 0, FINISHED = 1, DONE = 2, REWARDED = 3 };
  // Only main tasks have a line, the column `type`, and a goal, the column `stype`.
  enum Line { MAIN_LINE = 1, BRANCH, FEATS };
  enum Goal {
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

  int tableType = 0;  // a Family
  int typeId = 0;     // the task's row in the table of its family
  int num = 0;        // how far the player has come towards target()
  int state = 0;
  int accept = 0;  // 1: the daily task that the player has chosen
  int finishTimes = 0;
  int64_t completionTime = 0;  // when an exploit was done last
  FIELDS(tableType, typeId, num, state, accept, finishTimes, completionTime)

  Row conf = {};  // the row that typeId names; the model fills it in

  bool operator==(const TaskInfo& o) const { return tableType == o.tableType && typeId == o.typeId; }
  int line() const { return conf.num("type"); }
  int goal() const { return conf.num("stype"); }
  int target() const { return conf.num("finishcond2"); }
  bool isReached() const { return num >= target(); }  // by the count; `state` tells whether the reward waits

  bool isWhole() const;     // there is nothing to count, as with a stage to win
  bool isOpen() const;      // the player's level is high enough for a task of the day
  int banditLevel() const;  // the lowest level of bandits that count for it, or 0
  int science() const;      // the science that it asks for, or 0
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
  std::vector<std::vector<TaskInfo>> getMainTaskList2() const;       // a list for each line that has tasks
  const TaskInfo* getMainTaskListByType(TaskInfo::Line line) const;  // the line's current task; null: it has none
  // The task of the main line that the player has yet to do, as its row in MainMissionConfig. None if it is done and
  // its reward waits.
  Row getOpenMainTask() const;
  // False while a main task asks the player to join a legion. Until it is done, HeroPokedexModule tells the server when
  // it is opened.
  bool getHeroMissionFlag() const;
  int getCont1() const;  // the number of main tasks whose reward waits

  // The day's tasks.
  enum class DailyStatus { NONE, RUNNING, FINISHED };  // NONE: the player has accepted no daily task
  const std::vector<TaskInfo>& getDailyTaskList() const { return daily_; }
  DailyStatus getDailyStatus() const;
  int getDailyFinishNumber() const { return dailyNum_; }
  const std::vector<TaskInfo>& getActiveTaskList() const { return active_; }
  // The next box for the day's activity, a row of ActiveRewardConfig. Past the last row when all boxes are taken.
  int getActiveID() const { return activeId_; }
  bool getActiveState() const;  // whether the player has the points for that box

  // Military exploits, here a kind of task (战功任务), and the boxes for their points. MapMilitaryProxy has another score
  // of that name, with boxes of its own.
  std::vector<ExploitTask> getItemsData() const;  // those that can be done come first
  // The boxes that the player's level offers, as rows of ActiveMissionRewardConfig. At a higher level other boxes take
  // their places, but the player can take only one box a day from each place.
  std::vector<Row> getConfigByPlayerLevel() const;
  int64_t getExploitValue() const;
  int getCont2() const;  // the number of boxes that the player can take now
  const std::vector<int>& getExploitHasget() const { return exploitBoxes_; }
  bool isExploitBoxTaken(int box) const;

  // Requests.
  bool takeReward(const TaskInfo& task);
  // REFRESH brings other tasks. Once the player has done five in a day, only RESET does, which costs more.
  enum class DailyAction { ACCEPT = 1, GIVE_UP, RESET, REFRESH, FINISH };
  static constexpr int DAILY_PRICE = 5;   // gold, to refresh the tasks or to finish one at once
  static constexpr int RESET_PRICE = 25;  // gold
  // The experience that a daily task brings beside the rewards of its row.
  static constexpr int dailyExperience(int level, int stars) { return (500 + 25 * level) * (5 + stars) / 5; }
  bool changeDaily(DailyAction action, int typeId = 0);
  bool takeActiveBox() { return requestFree<TAKE_ACTIVE_BOX>(); }
  bool takeExploitBox(int box);

  // Leads the player to the place where a task is done.
  void leadTo(const TaskInfo& task);
  // The same. When some tasks of the main line are done, the player is also asked whether he wants to go back.
  void leadThereAndBack(const TaskInfo& task);
  // Whether the building or the soldiers that the task asks for are in the making.
  static bool isUnderWay(const TaskInfo& task);
  const std::optional<TaskInfo>& getMainTaskGuide() const { return followedTask_; }  // the task that was followed last
  struct Stage {
    int chapter = 0, place = 0;
  };
  Stage getGuideDungeonInfo() const { return guidedStage_; }  // the stage of the campaign to which a task led last
  // For the barracks' wheel and the academy's list: the task that led the player there asks for one of their soldiers or
  // sciences.
  const std::optional<TaskInfo>& getBarrackRecruitGuide() const { return leadingTask_; }
  void clearBarrackRecruitGuide() { leadingTask_.reset(); }

  // What the server is asked. It also sends the answer to ASK_TASKS by itself, when tasks have changed.
  enum Command {
    ASK_TASKS = 190000,
    TAKE_REWARD = 190001,
    CHANGE_DAILY = 190002,
    TAKE_ACTIVE_BOX = 190003,
    TAKE_EXPLOIT_BOX = 190004
  };

 private:
  struct TaskList;
  void onRefused() override { query<ASK_TASKS>(); }
  void listenToAnswers();
  void mergeList(const TaskList& list);
  // These sort the tasks of a family and store them.
  void setMainTasks(std::vector<TaskInfo> tasks);
  void setDailyTasks(std::vector<TaskInfo> tasks);
  void setActiveTasks(std::vector<TaskInfo> tasks);
  void raiseActiveID(int nextBox, int lastTakenBox);
  void clearLists();
  void notifyScreens();

  void onProgress();
  void askToGoHome(const Row& task, const EffectTurn& turn);

  std::vector<TaskInfo> main_, daily_, active_;
  std::map<int, TaskInfo> exploits_;
  std::vector<int> exploitBoxes_;    // those that were taken today
  int dailyNum_ = 0, activeId_ = 1;  // see getDailyFinishNumber and getActiveID

  std::optional<TaskInfo> followedTask_, leadingTask_;  // see getMainTaskGuide and getBarrackRecruitGuide
  // The player follows followedTask_, and hasn't been asked yet whether he wants to go back.
  bool isGuiding_ = false;
  Stage guidedStage_;
};
