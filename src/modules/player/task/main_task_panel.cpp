#include "modules/player/task/main_task_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/component_utils.h"
#include "component/widget/player/task_progress.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/player/task/task_reward_panel.h"
#include "modules/player/task/task_rewards.h"

MainTaskPanel::MainTaskPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &MainTaskPanel::onShowHandler);
}

// The groups are the tasks of the story, its branches, and feats. The first task of the first group stands above the
// list, the second group is listed, and a third one isn't shown. If there are only branches, they are all listed.
void MainTaskPanel::onShowHandler() {
  auto groups = proxy<TaskProxy>().getMainTaskList2();
  bool hasOnlyBranches = groups.size() == 1 && groups[0][0].line() == TaskInfo::BRANCH;
  bool hasTop = !groups.empty() && !hasOnlyBranches;
  std::vector<TaskInfo> listed;
  if (hasOnlyBranches) listed = groups[0];
  if (groups.size() > 1) listed = groups[1];

  top_.setVisible(hasTop);
  idleTxt_.setVisible(groups.empty());
  listHeading_.setVisible(hasTop && !listed.empty());
  landscape_.setVisible(hasTop && listed.empty());
  if (!listed.empty()) {
    const bool areBranches = listed[0].line() == TaskInfo::BRANCH;
    listTitleTxt_.setText(TextWords::get(areBranches ? 1341 : 1344));  // 支线任务 / 功勋任务
  }
  const float heightWithoutTop = top_.y() + top_.height() - list_.y();
  list_.setSize(list_.width(), hasTop ? heightBelowTop_ : heightWithoutTop);

  hideFromGuide("rewardBtn1");
  fillRows(list_, listed, &MainTaskPanel::drawTask);
  if (!hasTop) return;

  drawTask(top_.getOrAttach<Line>(), groups[0][0]);
  ComponentUtils::renderRewards(rewards_, taskRewards(groups[0][0].conf));
}

void MainTaskPanel::drawTask(Line& line, const TaskInfo& task) {
  bool isFinished = task.state == TaskInfo::FINISHED;
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, task.conf.num("icon")}, {.isTouchable = false});
  line.name.setText(task.conf.text("name"));
  RichLabel::on(line.progress).setString({taskProgress(task)});
  line.bar.setProgress(task.num, task.target());

  line.go.setText(TextWords::get(Words::goThere));
  line.claim.setText(TextWords::get(Words::take));
  line.go.setVisible(!isFinished);
  line.claim.setVisible(isFinished);

  onTap(line.root, &MainTaskPanel::showReward, task);
  onGuardedTap(line.go, &MainTaskPanel::onGoBtn, task);
  constexpr int lockMs = 800;  // the game locks this button longer than others
  onTap(line.claim, &MainTaskPanel::onRewardBtn, task.typeId, {.lockMs = lockMs});
  // If several tasks are finished, the guide uses the button that was drawn last.
  if (isFinished) exposeToGuide("rewardBtn1", line.claim);
}

void MainTaskPanel::showReward(const TaskInfo& task) { module().show<TaskRewardPanel>(task); }

void MainTaskPanel::onGoBtn(const TaskInfo& task) {
  if (!task.conf.has("guideID") && !task.conf.has("jumpmodule")) return say(1336);  // 此任务无需前往，请耐心等待
  proxy<TaskProxy>().leadTo(task);
  if (isVisible()) module().hideSelf();  // if the task has led to another page of this screen, it stays open
}

void MainTaskPanel::onRewardBtn(int taskTypeId) {
  proxy<TaskProxy>().takeReward({.tableType = TaskInfo::MAIN, .typeId = taskTypeId});
}
