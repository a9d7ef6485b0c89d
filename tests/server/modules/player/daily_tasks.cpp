#include "server/modules/player/daily_tasks.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/task_proxy.h"
#include "platform/core/clock.h"

namespace {

using Power = PlayerPowerDefine;

enum Goal { UNCOUNTED, LOGIN, TRAIN, UPGRADE, RESEARCH, GATHER, DRAW };

// By the rows of the tables; daily tasks have five rows each, one for each number of stars.
constexpr std::pair<int, Goal> dailyGoals[] = {{11, TRAIN}, {12, UPGRADE}, {16, GATHER}, {19, RESEARCH}};
constexpr int uncounted = 14;  // the group of a fifth one
const std::map<int, Goal> activityGoals{{201, LOGIN}, {206, DRAW}, {208, GATHER}, {214, UPGRADE}, {216, RESEARCH}};
const std::map<int, Goal> exploitGoals{{5, GATHER}};

Goal goalOf(const std::map<int, Goal>& goals, int id) {
  auto found = goals.find(id);
  return found == goals.end() ? UNCOUNTED : found->second;
}

}  // namespace

Row DailyTasks::Task::row() const {
  TableName table = family == TaskInfo::DAILY      ? ConfigData::DayMissionConfig
                    : family == TaskInfo::ACTIVITY ? ConfigData::DayActiveConfig
                                                   : ConfigData::ActiveMissionConfig;
  return ConfigDataManager::find(table, id);
}

DailyTasks::DailyTasks(Player& player) : player_(player), deeds_(deeds()) { drawDaily(); }

DailyTasks::Today& DailyTasks::today() const {
  Today& today = player_.today.of<Today>();
  if (!today.activity.empty()) return today;
  for (Row row : ConfigDataManager::table(ConfigData::DayActiveConfig))
    today.activity.push_back({row.num("ID"), TaskInfo::ACTIVITY, goalOf(activityGoals, row.num("ID"))});
  for (Row row : ConfigDataManager::table(ConfigData::ActiveMissionConfig))
    today.exploits.push_back({row.num("ID"), TaskInfo::EXPLOIT, goalOf(exploitGoals, row.num("ID"))});
  for (auto* tasks : {&today.activity, &today.exploits})
    for (Task& task : *tasks) task.before = deeds_[size_t(task.goal)];
  return today;
}

// Five others each time, with other stars.
void DailyTasks::drawDaily() {
  daily_.clear();
  ++drawn_;
  auto add = [this](int group, int goal) {
    int stars = 1 + (drawn_ * 2 + int(daily_.size())) % 5;
    daily_.push_back({group * 10 + stars, TaskInfo::DAILY, goal});
  };
  for (auto [group, goal] : dailyGoals) add(group, goal);
  add(uncounted, UNCOUNTED);
}

std::array<int64_t, DailyTasks::goals> DailyTasks::deeds() const {
  std::array<int64_t, goals> sums{};
  sums[LOGIN] = logins_;
  for (const auto& [what, times] : player_.deeds) {
    if (what.first == Player::TRAIN) sums[TRAIN] += times;
    if (what.first == Player::GATHER) sums[GATHER] += times;
    if (what.first == Player::DRAW) sums[DRAW] += times;
  }
  for (const CityBuilding& building : player_.buildings) sums[UPGRADE] += building.level;
  for (const auto& [science, level] : player_.sciences) sums[RESEARCH] += level;
  return sums;
}

void DailyTasks::login() {
  ++logins_;
  count();
}
bool DailyTasks::count() {
  Today& today = this->today();
  if (std::exchange(deeds_, deeds()) == deeds_) return false;
  auto isNowDone = [this](Task& task) {
    int64_t target = task.row().num("finishcond2"),
            before = std::exchange(task.num, std::min(deeds_[size_t(task.goal)] - task.before, target));
    return before < task.num && task.num == target;
  };
  for (Task& task : daily_)
    if (task.accepted) isNowDone(task);
  for (Task& task : today.activity)
    if (isNowDone(task)) give(task.row().cells<int>("reward"));
  for (Task& task : today.exploits) {
    if (task.times == task.row().num("finishNum") || !isNowDone(task)) continue;
    ++task.times;
    task.doneAt = Clock::now();
    player_.add(Power::POWER_exploits, task.row().num("reward"));
  }
  return true;
}

void DailyTasks::give(const std::vector<int>& rewards) {
  for (int reward : rewards)
    for (const RewardItem& item :
         ConfigDataManager::find(ConfigData::FixRewardConfig, reward).cells<RewardItem>("reward"))
      player_.add(item);
}

// what the client hears --------------------------------------------------------------------------------------------

Json DailyTasks::info(const Task& task) {
  bool isDone = task.num == task.row().num("finishcond2");
  int state = isDone ? TaskInfo::FINISHED : TaskInfo::RUNNING;
  return {{"tableType", task.family},
          {"typeId", task.id},
          {"num", task.num},
          {"state", state},
          {"accept", int(task.accepted)},
          {"finishTimes", task.times},
          {"completionTime", task.doneAt}};
}
Json DailyTasks::infos(int family) const {
  Json all = Json::array();
  const Today& today = this->today();
  for (const auto* tasks : {&daily_, &today.activity, &today.exploits})
    for (const Task& task : *tasks)
      if (task.family == family) all.push_back(info(task));
  return all;
}
void DailyTasks::addTo(Json& list) const {
  for (int family : {TaskInfo::DAILY, TaskInfo::ACTIVITY, TaskInfo::EXPLOIT})
    for (Json& task : infos(family)) list["taskInfos"].push_back(task);
  list["dayliynum"] = today().finished;
  list["dayActivityId"] = today().box;
  list["hasGetMaxId"] = today().box - 1;
}

// what he asks for -------------------------------------------------------------------------------------------------

Json DailyTasks::reward(int typeId) {
  for (Task& task : daily_) {
    if (task.id != typeId || !task.accepted || task.num < task.row().num("finishcond2")) continue;
    give(task.row().cells<int>("fixreward"));
    ++today().finished;
    drawDaily();
    return {{"rs", 0},
            {"tableType", TaskInfo::DAILY},
            {"taskInfos", infos(TaskInfo::DAILY)},
            {"dayliynum", today().finished}};
  }
  return nullptr;
}

Json DailyTasks::change(const Json& request) {
  using Action = TaskProxy::DailyAction;
  constexpr int refused = -1, noGold = -2, price = 5;
  auto action = Action(request.value("type", 0));
  auto task = std::ranges::find_if(daily_, [&](const Task& one) { return one.id == request.value("typeId", 0); });
  bool isBusy = std::ranges::any_of(daily_, &Task::accepted);
  if (action == Action::ACCEPT || action == Action::GIVE_UP) {
    if (task == daily_.end() || (action == Action::ACCEPT) == isBusy) return {{"rs", refused}};
    task->accepted = action == Action::ACCEPT;
    task->before = deeds_[size_t(task->goal)];
    task->num = 0;
    return {{"rs", 0}, {"type", action}, {"taskInfos", {info(*task)}}, {"dayliynum", today().finished}};
  }
  if (!player_.payGold(price)) return {{"rs", noGold}};
  if (action == Action::FINISH) {
    for (Task& one : daily_)
      if (one.accepted) one.num = one.row().num("finishcond2"), one.before = deeds_[size_t(one.goal)] - one.num;
  } else {
    drawDaily();
  }
  return {{"rs", 0}, {"type", action}, {"taskInfos", infos(TaskInfo::DAILY)}, {"dayliynum", today().finished}};
}

Json DailyTasks::takeBox() {
  constexpr int notYet = -1;
  int& next = today().box;
  Row box = ConfigDataManager::find(ConfigData::ActiveRewardConfig, next);
  if (!box || player_.attr(Power::POWER_active) < box.num("activeneed")) return {{"rs", notYet}};
  give(box.cells<int>("fixreward"));
  ++next;
  return {{"rs", 0}, {"taskInfos", infos(TaskInfo::ACTIVITY)}, {"dayActivityId", next}, {"hasGetMaxId", next - 1}};
}

Json DailyTasks::takeExploitBox(int id) {
  constexpr int notYet = -1, taken = -3;
  Row box = ConfigDataManager::find(ConfigData::ActiveMissionRewardConfig, id);
  if (!box || player_.attr(Power::POWER_exploits) < box.num("activeneed")) return {{"rs", notYet}, {"id", id}};
  std::vector<int>& boxes = today().exploitBoxes;
  if (std::ranges::find(boxes, id) != boxes.end()) return {{"rs", taken}, {"id", id}};
  give(box.cells<int>("fixreward"));
  if (int resource = box.num("restype"))
    player_.add(
        resource,
        ConfigDataManager::find(ConfigData::ActiveResConfig, player_.highest(box.num("buildType"))).num("activelv"));
  if (box.num("expreward") == 1) {
    int level = int(player_.attr(Power::POWER_level));
    int64_t exp = ConfigDataManager::find(ConfigData::ActiveExpConfig, level).num("activelv");
    player_.add(
        {GamePowerConfig::Resource, Power::POWER_exp, exp * (100 + player_.attr(Power::POWER_exploitsAdd)) / 100});
  }
  boxes.push_back(id);
  return {{"rs", 0}, {"id", id}};
}
