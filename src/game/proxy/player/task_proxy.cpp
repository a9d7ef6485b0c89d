#include "game/proxy/player/task_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/in_range.h"
#include "framework/look_up.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/refusals.h"
#include "platform/core/log.h"

struct TaskProxy::TaskList {
  int rs = 0;
  std::vector<TaskInfo> taskInfos;
  int dayliynum = 0;                       // how many daily tasks the player has done today
  int dayActivityId = 0, hasGetMaxId = 0;  // the activity's next box, and the last one that was taken
  FIELDS(rs, taskInfos, dayliynum, dayActivityId, hasGetMaxId)
};

namespace {

struct TaskSnapshot {
  struct Tasks {
    std::vector<TaskInfo> taskInfos;
    int dayliynum = 0, dayActivityId = 0, hasGetMaxId = 0;
    std::vector<int> exploitHasget;
    FIELDS(taskInfos, dayliynum, dayActivityId, hasGetMaxId, exploitHasget)
  };
  Tasks taskList;
  FIELDS(taskList)
};
struct RewardRequest {
  int tableType = 0, typeId = 0;
  FIELDS(tableType, typeId)
};
struct RewardAnswer {
  int tableType = 0;
  std::vector<TaskInfo> taskInfos;
  int dayliynum = 0;
  FIELDS(tableType, taskInfos, dayliynum)
};
struct DailyRequest {
  int type = 0, typeId = 0;
  FIELDS(type, typeId)
};
struct DailyAnswer {
  int type = 0;
  std::vector<TaskInfo> taskInfos;
  int dayliynum = 0;
  FIELDS(type, taskInfos, dayliynum)
};
struct BoxAnswer {
  std::vector<TaskInfo> taskInfos;
  int dayActivityId = 0, hasGetMaxId = 0;
  FIELDS(taskInfos, dayActivityId, hasGetMaxId)
};
struct ExploitBoxAnswer {
  int rs = 0, id = 0;
  FIELDS(rs, id)
};
enum Refusal { SERVER_DISAGREES = -1, ALREADY_TAKEN = -3 };

TableName tableOf(int family) {
  switch (family) {
    case TaskInfo::DAILY:
      return ConfigData::DayMissionConfig;
    case TaskInfo::ACTIVITY:
      return ConfigData::DayActiveConfig;
    case TaskInfo::EXPLOIT:
      return ConfigData::ActiveMissionConfig;
    default:
      return ConfigData::MainMissionConfig;
  }
}

int playerLevel() { return proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level); }

// The tasks of one family, with their rows. A task that the tables don't know can't be shown.
std::vector<TaskInfo> ofFamily(const std::vector<TaskInfo>& all, int family) {
  std::vector<TaskInfo> tasks;
  for (TaskInfo task : all) {
    if (task.tableType != family) continue;
    task.conf = ConfigDataManager::find(tableOf(family), task.typeId);
    if (task.conf) {
      tasks.push_back(task);
    } else {
      logger::warn("配置表中没有该任务：类别{} 编号{}", family, task.typeId);
    }
  }
  return tasks;
}

// New records take the place of the old ones for the same tasks. Those for other tasks are added at the end.
std::vector<TaskInfo> merged(std::vector<TaskInfo> tasks, const std::vector<TaskInfo>& newTasks) {
  for (const TaskInfo& task : newTasks) addOrReplace(tasks, task, &TaskInfo::typeId);
  return tasks;
}

}  // namespace

bool TaskInfo::isOpen() const { return state != RUNNING || conf.num("opencond") <= playerLevel(); }

int TaskInfo::banditLevel() const { return goal() == BEAT_BANDITS ? conf.num("finishcond1") : 0; }
int TaskInfo::science() const { return goal() == RESEARCH ? conf.num("finishcond1") : 0; }

bool TaskInfo::isWhole() const {
  if (goal() == WIN_STAGE) return true;         // its target is a number of stars
  constexpr int reserved1 = 5, reserved2 = 68;  // no task of the tables has these goals yet
  constexpr int wholeGoals[] = {FILL_LINEUP, BEAT_BANDITS, WIN_EXPEDITION, JOIN_LEGION, reserved1, reserved2};
  return target() == 1 && std::ranges::find(wholeGoals, goal()) != std::end(wholeGoals);
}

TaskProxy::TaskProxy() {
  proxy<RedPointProxy>().addCounter(RedPointType::TASK, handler(this, [this] { return getCont1() + getCont2(); }));
  MsgCenter::addEventListener(AppEvent::PROXY_TASK_INFO_UPDATE, handler(this, &TaskProxy::onProgress));
  listenToAnswers();
}

// The lists come anew with the login: afterInitSyncData reads them.
void TaskProxy::initSyncData(const Message&) { clearLists(); }
void TaskProxy::onReconnect() { clearLists(); }

void TaskProxy::resetAttr() {
  clearLists();
  dailyNum_ = 0;
  activeId_ = 1;
  followedTask_.reset();
  leadingTask_.reset();
  isGuiding_ = false;
}

void TaskProxy::clearLists() {
  main_.clear();
  daily_.clear();
  active_.clear();
  exploits_.clear();
  exploitBoxes_.clear();
}

// This waits until every model has read the snapshot, since the role's level decides on some tasks.
void TaskProxy::afterInitSyncData(const Message& snapshot) {
  TaskSnapshot::Tasks login = fromSnapshot<TaskSnapshot>(snapshot).taskList;
  exploitBoxes_ = login.exploitHasget;
  activeId_ = 1;
  mergeList({0, login.taskInfos, login.dayliynum, login.dayActivityId, login.hasGetMaxId});
  notifyScreens();
}

// The boxes of the new day begin with the first one again.
void TaskProxy::resetCountSyncData() {
  dailyNum_ = 0;
  activeId_ = 1;
  for (int points : {PlayerPowerDefine::POWER_active, PlayerPowerDefine::POWER_exploits})
    proxy<RoleProxy>().setRoleAttrValue(points, 0);

  for (TaskInfo& task : active_) task.num = task.state = 0;
  for (auto& [id, task] : exploits_) task.num = task.finishTimes = 0;
  exploitBoxes_.clear();

  notifyScreens();
}

void TaskProxy::listenToAnswers() {
  onGranted<ASK_TASKS>([this](const TaskList& list) {
    mergeList(list);
    notifyScreens();
  });

  // The player sees by the list, which onRefused asks for, that there is no reward.
  Refusals::keepQuiet(TAKE_REWARD, {SERVER_DISAGREES});
  onGranted<TAKE_REWARD>([this](const RewardAnswer& answer) {
    if (answer.taskInfos.empty()) return;  // no list came with it
    dailyNum_ = answer.dayliynum;
    if (answer.tableType == TaskInfo::MAIN) setMainTasks(ofFamily(answer.taskInfos, TaskInfo::MAIN));
    if (answer.tableType == TaskInfo::DAILY) setDailyTasks(ofFamily(answer.taskInfos, TaskInfo::DAILY));
    notifyScreens();
  });

  onGranted<CHANGE_DAILY>([this](const DailyAnswer& answer) {
    if (answer.taskInfos.empty()) return;
    dailyNum_ = answer.dayliynum;
    auto newTasks = ofFamily(answer.taskInfos, TaskInfo::DAILY);
    bool isSameList = answer.type == int(DailyAction::ACCEPT) || answer.type == int(DailyAction::GIVE_UP);
    setDailyTasks(isSameList ? merged(daily_, newTasks) : newTasks);
    notifyScreens();
  });

  onGranted<TAKE_ACTIVE_BOX>([this](const BoxAnswer& answer) {
    raiseActiveID(answer.dayActivityId, answer.hasGetMaxId);
    if (!answer.taskInfos.empty()) setActiveTasks(ofFamily(answer.taskInfos, TaskInfo::ACTIVITY));
    notifyScreens();
  });

  onMessage<TAKE_EXPLOIT_BOX>([this](const ExploitBoxAnswer& answer) {
    if (answer.rs != 0 && answer.rs != ALREADY_TAKEN) return;
    exploitBoxes_.push_back(answer.id);
    notifyScreens();
  });
}

void TaskProxy::notifyScreens() {
  MsgCenter::sendNotification(AppEvent::PROXY_TASK_INFO_UPDATE);
  proxy<RedPointProxy>().recount(RedPointType::TASK);
}

bool TaskProxy::takeReward(const TaskInfo& task) {
  return requestFree<TAKE_REWARD>(RewardRequest{task.tableType, task.typeId});
}
bool TaskProxy::changeDaily(DailyAction action, int typeId) {
  return request<CHANGE_DAILY>(DailyRequest{int(action), typeId});
}
bool TaskProxy::takeExploitBox(int box) { return requestFree<TAKE_EXPLOIT_BOX>(IdRequest{box}); }

// ---- the lists

void TaskProxy::mergeList(const TaskList& list) {
  dailyNum_ = list.dayliynum;
  for (const TaskInfo& task : ofFamily(list.taskInfos, TaskInfo::EXPLOIT)) exploits_[task.typeId] = task;

  const auto newMain = ofFamily(list.taskInfos, TaskInfo::MAIN);
  const auto newDaily = ofFamily(list.taskInfos, TaskInfo::DAILY);
  const auto newActive = ofFamily(list.taskInfos, TaskInfo::ACTIVITY);
  if (!newMain.empty()) setMainTasks(merged(main_, newMain));
  if (!newDaily.empty()) {
    constexpr size_t tasksOfDay = 5;
    const bool isWholeList = newDaily.size() >= tasksOfDay;
    setDailyTasks(isWholeList ? newDaily : merged(daily_, newDaily));
  }
  if (!newActive.empty()) setActiveTasks(merged(active_, newActive));

  raiseActiveID(list.dayActivityId, list.hasGetMaxId);
}

void TaskProxy::setMainTasks(std::vector<TaskInfo> tasks) {
  std::erase_if(
      tasks, [](const TaskInfo& task) { return task.state != TaskInfo::FINISHED && task.state != TaskInfo::RUNNING; });

  bool isFeatFinished = std::ranges::any_of(
      tasks, [](const TaskInfo& task) { return task.line() == TaskInfo::FEATS && task.state == TaskInfo::FINISHED; });
  auto rankOf = [isFeatFinished](const TaskInfo& task) {
    bool isRunning = task.state == TaskInfo::RUNNING;
    // While the reward for a feat waits, the feats stand above the branches.
    int line = task.line() == TaskInfo::FEATS && isFeatFinished ? TaskInfo::MAIN_LINE : task.line();
    int order = isRunning && task.line() == TaskInfo::BRANCH ? task.conf.num("showorder") : 0;
    return std::tuple(line, task.line(), isRunning, order, task.typeId);
  };

  std::ranges::sort(tasks, {}, rankOf);
  main_ = std::move(tasks);
}

std::vector<std::vector<TaskInfo>> TaskProxy::getMainTaskList2() const {
  std::vector<std::vector<TaskInfo>> lines;
  for (const TaskInfo& task : main_) {
    const bool isNewLine = lines.empty() || lines.back()[0].line() != task.line();
    if (isNewLine) lines.emplace_back();
    lines.back().push_back(task);
  }
  return lines;
}

// The current task of a line is the first one by `showorder`.
const TaskInfo* TaskProxy::getMainTaskListByType(TaskInfo::Line line) const {
  const TaskInfo* current = nullptr;
  for (const TaskInfo& task : main_) {
    if (task.line() != line) continue;
    if (line == TaskInfo::BRANCH) return &task;  // setMainTasks has sorted them: those whose reward waits come first
    if (!current || task.conf.num("showorder") < current->conf.num("showorder")) current = &task;
  }
  return current;
}

Row TaskProxy::getOpenMainTask() const {
  const TaskInfo* current = getMainTaskListByType(TaskInfo::MAIN_LINE);
  const bool isDone = !current || current->state == TaskInfo::FINISHED || current->isReached();
  return isDone ? Row() : current->conf;
}

bool TaskProxy::getHeroMissionFlag() const {
  return std::ranges::none_of(main_, [](const TaskInfo& task) {
    return task.state == TaskInfo::RUNNING && task.goal() == TaskInfo::JOIN_LEGION;
  });
}

int TaskProxy::getCont1() const { return int(std::ranges::count(main_, TaskInfo::FINISHED, &TaskInfo::state)); }

// The accepted task comes first, then those of the most stars.
void TaskProxy::setDailyTasks(std::vector<TaskInfo> tasks) {
  std::erase_if(tasks, [](const TaskInfo& task) { return task.state == TaskInfo::REWARDED; });
  std::ranges::sort(tasks, {}, [](const TaskInfo& task) {
    return std::tuple(task.accept != 1, -task.conf.num("star"), task.typeId);
  });
  daily_ = std::move(tasks);
}

TaskProxy::DailyStatus TaskProxy::getDailyStatus() const {
  if (daily_.empty() || daily_[0].accept != 1) return DailyStatus::NONE;
  return daily_[0].state == TaskInfo::FINISHED ? DailyStatus::FINISHED : DailyStatus::RUNNING;
}

// The tasks that can be done, the furthest first; then those that are done; then what a higher level opens.
void TaskProxy::setActiveTasks(std::vector<TaskInfo> tasks) {
  std::erase_if(tasks,
                [](const TaskInfo& task) { return task.state < TaskInfo::RUNNING || task.state > TaskInfo::DONE; });
  std::ranges::sort(tasks, {}, [](const TaskInfo& task) {
    enum { OPEN, DONE, LOCKED };
    if (task.state != TaskInfo::RUNNING) return std::tuple(int(DONE), 0., task.typeId);
    if (!task.isOpen()) return std::tuple(int(LOCKED), double(task.conf.num("opencond")), task.typeId);
    double progress = task.isReached() ? 1 : double(task.num) / task.target();
    return std::tuple(int(OPEN), -progress, task.typeId);
  });
  active_ = std::move(tasks);
}

// When the player has taken all boxes, the server may still name the last one as the next. So the box after the last
// taken one counts, too.
void TaskProxy::raiseActiveID(int nextBox, int lastTakenBox) {
  activeId_ = std::max({activeId_, nextBox, lastTakenBox + 1});
}

bool TaskProxy::getActiveState() const {
  Row box = ConfigDataManager::find(ConfigData::ActiveRewardConfig, activeId_);
  return box && proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_active) >= box.num("activeneed");
}

// ---- military exploits

std::vector<ExploitTask> TaskProxy::getItemsData() const {
  std::vector<ExploitTask> all;
  for (Row row : ConfigDataManager::table(ConfigData::ActiveMissionConfig)) {
    const TaskInfo* task = lookUp(exploits_, row.num("ID"));
    if (!task || playerLevel() < row.num("opencond")) {
      all.push_back({ExploitTask::LOCKED, row, {}});
    } else {
      const int limit = row.num("finishNum");  // how often it can be done in a day; 0: without end
      bool isOpen = limit == 0 || task->finishTimes < limit;
      all.push_back({isOpen ? ExploitTask::OPEN : ExploitTask::DONE, row, *task});
    }
  }

  std::ranges::stable_sort(all, {}, [](const ExploitTask& exploit) {
    int64_t order = exploit.conf.num("sort");
    if (exploit.state == ExploitTask::DONE) order = -exploit.task.completionTime;  // the latest first
    if (exploit.state == ExploitTask::LOCKED) order = exploit.conf.num("opencond");
    return std::pair(exploit.state, order);
  });

  return all;
}

std::vector<Row> TaskProxy::getConfigByPlayerLevel() const {
  std::vector<Row> boxes;
  for (Row box : ConfigDataManager::table(ConfigData::ActiveMissionRewardConfig))
    if (isInRange(box, "level", playerLevel())) boxes.push_back(box);
  return boxes;
}

int64_t TaskProxy::getExploitValue() const {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_exploits);
}

// If the box at the same place was taken at a lower level, this one counts as taken, too.
bool TaskProxy::isExploitBoxTaken(int box) const {
  auto placeOf = [](int id) { return ConfigDataManager::find(ConfigData::ActiveMissionRewardConfig, id).num("sort"); };
  return std::ranges::find(exploitBoxes_, placeOf(box), placeOf) != exploitBoxes_.end();
}

int TaskProxy::getCont2() const {
  if (!proxy<RoleProxy>().isOpen(FunctionId::EXPLOIT_TASKS)) return 0;
  auto isReady = [this](Row box) {
    return box.num("activeneed") <= getExploitValue() && !isExploitBoxTaken(box.num("ID"));
  };
  return int(std::ranges::count_if(getConfigByPlayerLevel(), isReady));
}
