#include "modules/player/task/task_daily_panel.h"

#include <fmt/core.h>

#include "component/screen/basic_module.h"
#include "component/widget/player/ui_get_prop.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/reward_manager.h"
#include "game/say.h"
#include "game/words.h"

namespace {

int64_t pointsToday() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_active); }

int nextChestId() { return proxy<TaskProxy>().getActiveID(); }  // chests are taken in the order of their ids

Claim chestClaim(const Row& chest) {
  const bool isReached = pointsToday() >= chest.num("activeneed");
  const bool isTaken = chest.num("ID") < nextChestId();
  return claimOf(isReached, isTaken);
}

bool canTake(const Row& chest) { return chestClaim(chest) == Claim::READY && chest.num("ID") == nextChestId(); }

// How many of the day's points a task brings.
int pointsFor(const Row& task) {
  for (const RewardItem& reward : RewardManager::rewardGroupToArray(task.cells<int>("reward")))
    if (reward.typeid_ == PlayerPowerDefine::POWER_active) return int(reward.num);
  return 0;
}

// A task that leads to no screen has a blank in this column.
bool leadsAnywhere(const Row& task) { return task.text("jumpmodule") != " "; }

}  // namespace

TaskDailyPanel::TaskDailyPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &TaskDailyPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &TaskDailyPanel::refresh);
}

void TaskDailyPanel::refresh() {
  const auto chests = ConfigDataManager::filter(ConfigData::ActiveRewardConfig, {});
  const int mostPoints = chests.empty() ? 0 : chests.back().num("activeneed");
  top_.draw(pointsToday(), mostPoints);
  fillRows(top_.chests, chests, &TaskDailyPanel::drawChest);
  fillRows(list_, proxy<TaskProxy>().getActiveTaskList(), &TaskDailyPanel::drawTask);
}

void TaskDailyPanel::drawChest(TaskChest& cell, const Row& chest) {
  Row previous = ConfigDataManager::find(ConfigData::ActiveRewardConfig, chest.num("ID") - 1);
  const int previousNeeded = previous ? previous.num("activeneed") : 0;
  cell.draw(chestClaim(chest), chest.num("activeneed"), previousNeeded, pointsToday());
  onTap(cell.root, &TaskDailyPanel::showChestRewards, chest);
}

void TaskDailyPanel::showChestRewards(const Row& chest) {
  auto makeButton = [this, chest] {
    // 活跃宝箱
    UIShowReward::Button button{
        .caption = textOf(chestClaim(chest)), .isReady = canTake(chest), .title = TextWords::get(1358)};
    // While an earlier chest waits, the button is grey, and a tap on it says why.
    if (chestClaim(chest) == Claim::READY) button.onTap = handler(this, &TaskDailyPanel::takeChest, chest.num("ID"));
    return button;
  };
  UIShowReward::show(RewardManager::rewardGroupToArray(chest.cells<int>("fixreward")), handler(this, makeButton));
}

void TaskDailyPanel::takeChest(int chestId) {
  if (chestId == nextChestId()) {
    proxy<TaskProxy>().takeActiveBox();
  } else if (chestId > nextChestId()) {
    say(1356);  // 请先领取前面的宝箱
  } else {
    say(Words::changedMeanwhile);
  }
}

void TaskDailyPanel::drawTask(TaskPointsRow& line, const TaskInfo& task) {
  auto state = task.state == TaskInfo::RUNNING ? ExploitTask::OPEN : ExploitTask::DONE;
  if (!task.isOpen()) state = ExploitTask::LOCKED;
  const std::string reward = TextWords::get(1359, pointsFor(task.conf));  // +{}活跃度
  const std::string progress = fmt::format("{}/{}", task.num, task.target());
  line.draw(task.conf, state, reward, {{progress}});
  line.go.setVisible(state == ExploitTask::OPEN && leadsAnywhere(task.conf));
  onGuardedTap(line.go, &TaskDailyPanel::onGo, task.conf);
}
