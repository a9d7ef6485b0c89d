#include "server/modules/player/daily_tasks.h"

#include "framework/config_data_manager.h"
#include "framework/in_range.h"
#include "game/proxy/player/task_proxy.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"

namespace {

using Power = PlayerPowerDefine;

using Deeds = std::map<int, Player::Deed>;

// Which deed counts for each row of the tables; daily tasks have five rows each, one for each number of stars.
constexpr std::pair<int, Player::Deed> kDailyGoals[] = {
    {11, Player::TRAIN},     {12, Player::BUILD},         {16, Player::GATHER},
    {19, Player::RESEARCH},  {14, Player::TRAIN_BATCH},   {13, Player::SPEND_GOLD},
    {15, Player::WIN_STAGE}, {17, Player::FIGHT_BANDITS}, {18, Player::ARENA}};
const Deeds kActivityGoals{{201, Player::LOG_IN},         {202, Player::DAILY_GIFT},  {203, Player::WIN_EXPEDITION},
                           {204, Player::WIN_STAGE},      {206, Player::DRAW},        {207, Player::ARENA},
                           {208, Player::GATHER},         {209, Player::DONATE},      {210, Player::LEGION_TRIAL},
                           {211, Player::TRIAL_BOX},      {212, Player::LEGION_SHOP}, {213, Player::GARRISON},
                           {214, Player::BUILD},          {215, Player::TRAIN_BATCH}, {216, Player::RESEARCH},
                           {219, Player::FIGHT_BANDITS},  {220, Player::RAISE_HERO},  {221, Player::DRAW_EQUIPMENT},
                           {222, Player::RAISE_TREASURES}};
const Deeds kExploitGoals{
    {1, Player::BEAT_BANDITS},   {2, Player::ARENA},          {3, Player::WIN_STAGE},    {4, Player::TRAIN_BATCH},
    {5, Player::GATHER},         {6, Player::WIN_EXPEDITION}, {7, Player::FIGHT_REBELS}, {8, Player::GARRISON},
    {9, Player::ATTACK_CITY},    {10, Player::FIGHT_BOSS},    {11, Player::TAKE_POINT},  {12, Player::DONATE},
    {13, Player::REMOULD_BATCH}, {14, Player::WIN_ON_MAP},    {15, Player::STUDY_ARMS},  {16, Player::LORD_CITY_WAR}};

}  // namespace

Row DailyTasks::Task::row() const {
  TableName table = ConfigData::ActiveMissionConfig;
  if (family == TaskInfo::DAILY) table = ConfigData::DayMissionConfig;
  if (family == TaskInfo::ACTIVITY) table = ConfigData::DayActiveConfig;
  return ConfigDataManager::find(table, id);
}

DailyTasks::DailyTasks(Player& player) : player_(player), deeds_(deeds()) { drawDaily(); }

DailyTasks::Today& DailyTasks::today() const {
  Today& today = player_.today.of<Today>();
  if (!today.activity.empty()) return today;

  auto list = [](std::vector<Task>& tasks, TableName table, int family, const Deeds& goals) {
    for (Row row : ConfigDataManager::table(table)) {
      if (auto goal = goals.find(row.num("ID")); goal != goals.end()) {
        tasks.push_back({row.num("ID"), family, goal->second});
      } else {
        reportFault(row.place() + ": daily_tasks.cpp doesn't name the deed that this task counts");
      }
    }
  };

  list(today.activity, ConfigData::DayActiveConfig, TaskInfo::ACTIVITY, kActivityGoals);
  list(today.exploits, ConfigData::ActiveMissionConfig, TaskInfo::EXPLOIT, kExploitGoals);
  for (auto* tasks : {&today.activity, &today.exploits})
    for (Task& task : *tasks) task.before = seen(task.goal);
  return today;
}

// The level from which on a player can do this. The table of daily tasks doesn't tell it, so it comes from that of the
// day's activity. 0 for what isn't there.
static int openedBy(Player::Deed deed) {
  auto same = std::ranges::find(kActivityGoals, deed, &Deeds::value_type::second);
  return same == kActivityGoals.end()
             ? 0
             : ConfigDataManager::find(ConfigData::DayActiveConfig, same->first).num("opencond");
}

// Offers five other tasks each time, with other stars. Nothing is studied before the academy stands.
void DailyTasks::drawDaily() {
  constexpr int offered = 5;
  std::vector<std::pair<int, Player::Deed>> goals;
  for (const auto& [group, goal] : kDailyGoals) {
    if (openedBy(goal) <= player_.attr(Power::POWER_level) &&
        (goal != Player::RESEARCH || player_.highestLevel(BuildingTypeConfig::SCIENCE) > 0))
      goals.emplace_back(group, goal);
  }

  daily_.clear();
  for (int i = 0; i < offered; ++i) {
    auto [group, goal] = goals[size_t(drawn_ * offered + i) % goals.size()];
    int stars = 1 + (2 * drawn_ + 2 + i) % 5;
    daily_.push_back({group * 10 + stars, TaskInfo::DAILY, goal});
  }
  ++drawn_;
}

std::map<int, int64_t> DailyTasks::deeds() const {
  std::map<int, int64_t> sums;
  for (const auto& [deed, times] : player_.deeds) sums[deed.first] += times;
  return sums;
}

int64_t DailyTasks::seen(int deed) const { return lookUpOrEmpty(deeds_, deed); }

void DailyTasks::login() {
  player_.did(Player::LOG_IN);
  count();
}

void DailyTasks::beginDay() {
  if (std::ranges::none_of(daily_, &Task::accepted)) drawDaily();
}

bool DailyTasks::count() {
  Today& today = this->today();
  auto now = deeds();
  if (now == deeds_) return false;
  deeds_ = std::move(now);

  bool isNew = false;
  auto advance = [&](Task& task) {  // returns whether this has finished the task
    int64_t target = task.row().num("finishcond2");
    int64_t num = std::min(seen(task.goal) - task.before, target);
    if (num == task.num) return false;
    task.num = num;
    isNew = true;
    return num == target;
  };

  for (Task& task : daily_)
    if (task.accepted) advance(task);
  for (Task& task : today.activity)
    if (advance(task)) player_.add(fixedRewards(task.row().cells<int>("reward")));

  for (Task& task : today.exploits) {
    if (player_.attr(Power::POWER_level) < task.row().num("opencond")) {  // a closed one doesn't count it yet
      task.before = seen(task.goal);
      continue;
    }
    int most = task.row().num("finishNum");  // 0: as often as he likes
    while ((most == 0 || task.times < most) && advance(task)) {
      task.doneAt = Clock::now();
      player_.add(Power::POWER_exploits, task.row().num("reward"));
      ++task.times;
      if (task.times == most) break;  // it keeps its full count, and so is shown as finished
      task.before += std::exchange(task.num, 0);
    }
  }
  return isNew;
}

// ---- what the client hears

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
  for (const auto* tasks : {&daily_, &today.activity, &today.exploits}) {
    for (const Task& task : *tasks)
      if (task.family == family) all.push_back(info(task));
  }
  return all;
}

void DailyTasks::addTo(Json& list) const {
  for (int family : {TaskInfo::DAILY, TaskInfo::ACTIVITY, TaskInfo::EXPLOIT})
    for (Json& task : infos(family)) list["taskInfos"].push_back(task);
  list["dayliynum"] = today().finished;
  list["dayActivityId"] = today().nextBox;
  list["hasGetMaxId"] = today().nextBox - 1;
}

// ---- what he asks for

Json DailyTasks::reward(int typeId) {
  for (Task& task : daily_) {
    if (task.id != typeId || !task.accepted || task.num < task.row().num("finishcond2")) continue;

    std::vector<RewardItem> rewards = fixedRewards(task.row().cells<int>("fixreward"));
    rewards.push_back(
        experience(TaskProxy::dailyExperience(int(player_.attr(Power::POWER_level)), task.row().num("star"))));

    player_.add(rewards);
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
  constexpr int refused = -1, noGold = -2;
  const Action action = request["type"];
  auto task = std::ranges::find_if(daily_, [&](const Task& known) { return known.id == request["typeId"]; });
  bool isBusy = std::ranges::any_of(daily_, &Task::accepted);

  if (action == Action::ACCEPT || action == Action::GIVE_UP) {
    const bool accepts = action == Action::ACCEPT;
    const bool isPossible = accepts ? !isBusy : isBusy;
    if (task == daily_.end() || !isPossible) return {{"rs", refused}};
    task->accepted = accepts;
    task->before = seen(task->goal);
    task->num = 0;
    return {{"rs", 0}, {"type", action}, {"taskInfos", Json::array({info(*task)})}, {"dayliynum", today().finished}};
  }

  if (!player_.payGold(action == Action::RESET ? TaskProxy::RESET_PRICE : TaskProxy::DAILY_PRICE))
    return {{"rs", noGold}};
  if (action == Action::FINISH) {
    for (Task& daily : daily_) {
      if (daily.accepted) {
        daily.num = daily.row().num("finishcond2");
        daily.before = seen(daily.goal) - daily.num;
      }
    }
  } else {
    drawDaily();
  }

  return {{"rs", 0}, {"type", action}, {"taskInfos", infos(TaskInfo::DAILY)}, {"dayliynum", today().finished}};
}

Json DailyTasks::takeBox() {
  constexpr int notYet = -1;
  int& next = today().nextBox;
  Row box = ConfigDataManager::find(ConfigData::ActiveRewardConfig, next);
  if (!box || player_.attr(Power::POWER_active) < box.num("activeneed")) return {{"rs", notYet}};
  player_.add(fixedRewards(box.cells<int>("fixreward")));
  ++next;
  return {{"rs", 0}, {"taskInfos", infos(TaskInfo::ACTIVITY)}, {"dayActivityId", next}, {"hasGetMaxId", next - 1}};
}

int DailyTasks::whyClosed(Row exploitBox) const {
  constexpr int notYet = -1, taken = -3;
  if (!exploitBox) return notYet;
  if (!isInRange(exploitBox, "level", player_.attr(Power::POWER_level))) return notYet;
  if (player_.attr(Power::POWER_exploits) < exploitBox.num("activeneed")) return notYet;
  // A new level brings other boxes in the same places: those that he has emptied today stay empty.
  auto place = [](int id) { return ConfigDataManager::find(ConfigData::ActiveMissionRewardConfig, id).num("sort"); };
  return std::ranges::count(today().exploitBoxes, exploitBox.num("sort"), place) > 0 ? taken : 0;
}

Json DailyTasks::takeExploitBox(int id) {
  Row box = ConfigDataManager::find(ConfigData::ActiveMissionRewardConfig, id);
  if (int why = whyClosed(box)) return {{"rs", why}, {"id", id}};
  player_.add(giftsOf(box));
  today().exploitBoxes.push_back(id);
  player_.did(Player::EXPLOIT_BOX);
  return {{"rs", 0}, {"id", id}};
}

std::vector<RewardItem> DailyTasks::getWaiting() const {
  std::vector<RewardItem> all;
  for (Row box : ConfigDataManager::table(ConfigData::ActiveRewardConfig)) {
    if (box.num("ID") >= today().nextBox && player_.attr(Power::POWER_active) >= box.num("activeneed"))
      append(all, fixedRewards(box.cells<int>("fixreward")));
  }
  for (Row box : ConfigDataManager::table(ConfigData::ActiveMissionRewardConfig))
    if (whyClosed(box) == 0) append(all, giftsOf(box));
  return all;
}

std::vector<RewardItem> DailyTasks::giftsOf(Row exploitBox) const {
  std::vector<RewardItem> gifts = fixedRewards(exploitBox.cells<int>("fixreward"));
  if (int resource = exploitBox.num("restype")) {
    Row amount =
        ConfigDataManager::find(ConfigData::ActiveResConfig, player_.highestLevel(exploitBox.num("buildType")));
    gifts.push_back({GamePowerConfig::Resource, resource, amount.num("activelv")});
  }
  if (exploitBox.num("expreward") == 1) {
    Row amount = ConfigDataManager::find(ConfigData::ActiveExpConfig, int(player_.attr(Power::POWER_level)));
    gifts.push_back(experience(amount.num("activelv") * (100 + player_.attr(Power::POWER_exploitsAdd)) / 100));
  }
  return gifts;
}

RewardItem DailyTasks::experience(int64_t amount) const {
  return {GamePowerConfig::Resource, Power::POWER_exp, amount * (100 + player_.attr(UntoldPower::EXPERIENCE)) / 100};
}
