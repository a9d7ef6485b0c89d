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

int64_t points() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_active); }

int nextChest() { return proxy<TaskProxy>().getActiveID(); }  // chests are taken in their order

Claim claimOf(const Row& chest) {
  return ::claimOf(points() >= chest.num("activeneed"), chest.num("ID") < nextChest());
}

bool canTake(const Row& chest) { return claimOf(chest) == Claim::READY && chest.num("ID") == nextChest(); }

// How many of the day's points a task brings.
int worth(const Row& task) {
  for (const RewardItem& reward : RewardManager::rewardGroupToArray(task.cells<int>("reward")))
    if (reward.typeid_ == PlayerPowerDefine::POWER_active) return int(reward.num);
  return 0;
}

bool leadsAnywhere(const Row& task) { return task.text("jumpmodule") != " "; }  // a blank: nowhere

}  // namespace

TaskDailyPanel::TaskDailyPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &TaskDailyPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &TaskDailyPanel::refresh);
}

void TaskDailyPanel::refresh() {
  std::vector<Row> chests;
  for (Row chest : ConfigDataManager::table(ConfigData::ActiveRewardConfig)) chests.push_back(chest);
  top_.draw(points(), chests.empty() ? 0 : chests.back().num("activeneed"));
  fillRows(top_.chests, chests, &TaskDailyPanel::drawChest);
  fillRows(list_, proxy<TaskProxy>().getActiveTaskList(), &TaskDailyPanel::drawTask);
}

void TaskDailyPanel::drawChest(TaskChest& cell, const Row& chest) {
  Row before = ConfigDataManager::find(ConfigData::ActiveRewardConfig, chest.num("ID") - 1);
  cell.draw(claimOf(chest), chest.num("activeneed"), before ? before.num("activeneed") : 0, points());
  onHarmlessTap(cell.root, &TaskDailyPanel::onChest, chest);
}

void TaskDailyPanel::onChest(const Row& chest) {
  auto offered = [this, chest] {
    UIShowReward::Button button{.caption = textOf(claimOf(chest)), .isReady = canTake(chest), .title = "活跃宝箱"};
    // While an earlier chest waits, the button is grey, and a tap on it says why.
    if (claimOf(chest) == Claim::READY) button.onTap = handler(this, &TaskDailyPanel::onTake, chest.num("ID"));
    return button;
  };
  UIShowReward::show(RewardManager::rewardGroupToArray(chest.cells<int>("fixreward")), handler(this, offered));
}

void TaskDailyPanel::onTake(int chest) {
  constexpr int othersFirst = 1356;  // 请先领取前面的宝箱
  if (chest == nextChest()) {
    proxy<TaskProxy>().takeActiveBox();
  } else {
    say(chest > nextChest() ? othersFirst : Words::changedMeanwhile);
  }
}

void TaskDailyPanel::drawTask(TaskPointsRow& line, const TaskInfo& task) {
  auto state = task.state == TaskInfo::RUNNING ? ExploitTask::OPEN : ExploitTask::DONE;
  if (!task.isOpen()) state = ExploitTask::LOCKED;
  line.draw(task.conf, state, fmt::format("+{}活跃度", worth(task.conf)),
            {{fmt::format("{}/{}", task.num, task.target())}});
  line.go.setVisible(state == ExploitTask::OPEN && leadsAnywhere(task.conf));
  onTap(line.go, &TaskDailyPanel::onGo, task.conf);
}
