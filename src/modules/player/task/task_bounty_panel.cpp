#include "modules/player/task/task_bounty_panel.h"

#include <fmt/core.h>

#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "game/text_words.h"
#include "modules/player/task/task_rewards.h"

namespace {

using Daily = TaskProxy::DailyAction;
using Status = TaskProxy::DailyStatus;

// After five tasks in a day, other ones are offered only by a reset, which costs more.
bool needsReset() { return proxy<TaskProxy>().getDailyFinishNumber() >= 5; }
int priceOfOthers() { return needsReset() ? TaskProxy::RESET_PRICE : TaskProxy::DAILY_PRICE; }

// The accepted bounty, which comes first in the list. None once its reward waits.
const TaskInfo* running() {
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
  fillRows(list_, tasks.getDailyTaskList(), &TaskBountyPanel::draw);

  offerOn(giveUp_, this, &TaskBountyPanel::givingUpOffer);
  offerOn(change_, this, &TaskBountyPanel::othersOffer);
  offerOn(finishBtn_, this, &TaskBountyPanel::finishOffer);

  foot_.setVisible(status != Status::FINISHED);
  change_.setVisible(status == Status::NONE);
  change_.setText(TextWords::get(needsReset() ? 1355 : 1354));  // 重置悬赏 / 更换悬赏
  change_.find<Text>("price/numTxt").setText(std::to_string(priceOfOthers()));
  for (Button* button : {&giveUp_, &finishBtn_}) button->setVisible(status == Status::RUNNING);
}

void TaskBountyPanel::draw(Line& line, const TaskInfo& task) {
  Status status = proxy<TaskProxy>().getDailyStatus();
  bool isAccepted = task.accept == 1;
  bool isFinished = isAccepted && task.state == TaskInfo::FINISHED;

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, task.conf.num("icon")}, {.isTouchable = false});
  line.name.setText(task.conf.text("name"));
  ComponentUtils::renderStar(line.stars, task.conf.num("star"));
  line.progress.setVisible(isAccepted);
  line.progress.setText(fmt::format("{}/{}", task.num, task.target()));

  constexpr size_t mostRewards = 3;
  const auto rewards = dailyRewards(task.conf);
  for (size_t i = 0; i < mostRewards; ++i) {
    Node& place = line.root.find("reward" + std::to_string(i + 1));
    place.setVisible(i < rewards.size());
    if (i < rewards.size()) UIIcon::on(place).updateData(rewards[i]);
  }

  line.accept.setVisible(status == Status::NONE);
  line.go.setVisible(isAccepted && !isFinished);
  line.claim.setVisible(isFinished);

  onTap(line.accept, &TaskBountyPanel::onAccept, task.typeId);
  onTap(line.go, &TaskBountyPanel::onGo, task.conf);
  onHarmlessTap(line.claim, &TaskBountyPanel::onClaim, task.typeId);
}

void TaskBountyPanel::onAccept(int task) { proxy<TaskProxy>().changeDaily(Daily::ACCEPT, task); }

void TaskBountyPanel::onClaim(int task) {
  proxy<TaskProxy>().takeReward({.tableType = TaskInfo::DAILY, .typeId = task});
}

// A bounty that is given up begins anew when it is accepted again.
std::optional<Offer> TaskBountyPanel::givingUpOffer() const {
  const TaskInfo* task = running();
  if (!task) return {};
  return Offer{.key = {task->typeId},
               // 悬赏已完成{}/{}，放弃后进度将清零。
               .content = task->num > 0 ? TextWords::get(1357, task->num, task->target()) : "",
               .onYes = handler([id = task->typeId] { proxy<TaskProxy>().changeDaily(Daily::GIVE_UP, id); })};
}

std::optional<Offer> TaskBountyPanel::othersOffer() const {
  const TaskProxy& tasks = proxy<TaskProxy>();
  if (tasks.getDailyStatus() != Status::NONE || tasks.getDailyTaskList().empty()) return {};
  Daily action = needsReset() ? Daily::RESET : Daily::REFRESH;
  const int price = priceOfOthers();
  return Offer{.key = {tasks.getDailyTaskList()[0].typeId},
               .gold = price,
               .content = TextWords::get(1352, price),  // 是否花费{}元宝更换全部悬赏？
               .onYes = handler([action] { proxy<TaskProxy>().changeDaily(action); })};
}

std::optional<Offer> TaskBountyPanel::finishOffer() const {
  constexpr int price = TaskProxy::DAILY_PRICE;
  const TaskInfo* task = running();
  if (!task) return {};
  return Offer{.key = {task->typeId},
               .gold = price,
               .content = TextWords::get(1353, price),  // 是否花费{}元宝立即完成这份悬赏？
               .onYes = handler([id = task->typeId] { proxy<TaskProxy>().changeDaily(Daily::FINISH, id); })};
}
