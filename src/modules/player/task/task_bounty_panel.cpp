#include "modules/player/task/task_bounty_panel.h"

#include <fmt/core.h>

#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "game/text_words.h"
#include "modules/player/task/task_rewards.h"

namespace {

using BountyAction = TaskProxy::DailyAction;
using Status = TaskProxy::DailyStatus;

// Once the player has done five tasks in a day, only a reset brings other ones, which costs more.
bool needsReset() { return proxy<TaskProxy>().getDailyFinishNumber() >= 5; }
int replacementPrice() { return needsReset() ? TaskProxy::RESET_PRICE : TaskProxy::DAILY_PRICE; }

// The accepted bounty, which comes first in the list. Null if there is none, or if its reward waits.
const TaskInfo* acceptedBounty() {
  const TaskProxy& tasks = proxy<TaskProxy>();
  return tasks.getDailyStatus() == Status::RUNNING ? &tasks.getDailyTaskList()[0] : nullptr;
}

}  // namespace

TaskBountyPanel::TaskBountyPanel(const PanelPlace& place) : BasicPanel(place) {
  finishBtn_.find<Text>("price/numTxt").setText(std::to_string(TaskProxy::DAILY_PRICE));
  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &TaskBountyPanel::refresh);
}

void TaskBountyPanel::refresh() {
  const TaskProxy& tasks = proxy<TaskProxy>();
  Status status = tasks.getDailyStatus();
  doneTodayTxt_.setText(TextWords::get(1351, tasks.getDailyFinishNumber()));  // 今日已完成{}份
  fillRows(list_, tasks.getDailyTaskList(), &TaskBountyPanel::drawBounty);

  offerOn(giveUpBtn_, this, &TaskBountyPanel::giveUpBountyOffer);
  offerOn(changeBtn_, this, &TaskBountyPanel::replaceBountiesOffer);
  offerOn(finishBtn_, this, &TaskBountyPanel::finishBountyOffer);

  foot_.setVisible(status != Status::FINISHED);
  changeBtn_.setVisible(status == Status::NONE);
  changeBtn_.setText(TextWords::get(needsReset() ? 1355 : 1354));  // 重置悬赏 / 更换悬赏
  changeBtn_.find<Text>("price/numTxt").setText(std::to_string(replacementPrice()));
  for (Button* button : {&giveUpBtn_, &finishBtn_}) button->setVisible(status == Status::RUNNING);
}

void TaskBountyPanel::drawBounty(Line& line, const TaskInfo& task) {
  Status status = proxy<TaskProxy>().getDailyStatus();
  bool isAccepted = task.accept == 1;
  bool isFinished = isAccepted && task.state == TaskInfo::FINISHED;

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, task.conf.num("icon")}, {.isTouchable = false});
  line.name.setText(task.conf.text("name"));
  ComponentUtils::renderStar(line.stars, task.conf.num("star"));
  line.progress.setVisible(isAccepted);
  line.progress.setText(fmt::format("{}/{}", task.num, task.target()));

  constexpr size_t mostRewards = 3;
  const auto rewards = bountyRewards(task.conf);
  for (size_t i = 0; i < mostRewards; ++i) {
    Node& slot = line.root.find("reward" + std::to_string(i + 1));
    slot.setVisible(i < rewards.size());
    if (i < rewards.size()) UIIcon::on(slot).updateData(rewards[i]);
  }

  line.accept.setVisible(status == Status::NONE);
  line.go.setVisible(isAccepted && !isFinished);
  line.claim.setVisible(isFinished);

  onGuardedTap(line.accept, &TaskBountyPanel::acceptBounty, task.typeId);
  onGuardedTap(line.go, &TaskBountyPanel::onGo, task.conf);
  onTap(line.claim, &TaskBountyPanel::claimReward, task.typeId);
}

void TaskBountyPanel::acceptBounty(int typeId) { proxy<TaskProxy>().changeDaily(BountyAction::ACCEPT, typeId); }

void TaskBountyPanel::claimReward(int typeId) {
  proxy<TaskProxy>().takeReward({.tableType = TaskInfo::DAILY, .typeId = typeId});
}

// A bounty that is given up begins anew when it is accepted again.
std::optional<Offer> TaskBountyPanel::giveUpBountyOffer() const {
  const TaskInfo* task = acceptedBounty();
  if (!task) return {};
  return Offer{.key = {task->typeId},
               // 悬赏已完成{}/{}，放弃后进度将清零。
               .content = task->num > 0 ? TextWords::get(1357, task->num, task->target()) : "",
               .onYes = handler([id = task->typeId] { proxy<TaskProxy>().changeDaily(BountyAction::GIVE_UP, id); })};
}

std::optional<Offer> TaskBountyPanel::replaceBountiesOffer() const {
  const TaskProxy& tasks = proxy<TaskProxy>();
  if (tasks.getDailyStatus() != Status::NONE || tasks.getDailyTaskList().empty()) return {};
  BountyAction action = needsReset() ? BountyAction::RESET : BountyAction::REFRESH;
  const int price = replacementPrice();
  return Offer{.key = {tasks.getDailyTaskList()[0].typeId},
               .gold = price,
               .content = TextWords::get(1352, price),  // 是否花费{}元宝更换全部悬赏？
               .onYes = handler([action] { proxy<TaskProxy>().changeDaily(action); })};
}

std::optional<Offer> TaskBountyPanel::finishBountyOffer() const {
  constexpr int price = TaskProxy::DAILY_PRICE;
  const TaskInfo* task = acceptedBounty();
  if (!task) return {};
  return Offer{.key = {task->typeId},
               .gold = price,
               .content = TextWords::get(1353, price),  // 是否花费{}元宝立即完成这份悬赏？
               .onYes = handler([id = task->typeId] { proxy<TaskProxy>().changeDaily(BountyAction::FINISH, id); })};
}
