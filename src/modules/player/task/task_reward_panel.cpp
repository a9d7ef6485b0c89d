#include "modules/player/task/task_reward_panel.h"

#include "component/widget/component_utils.h"
#include "component/widget/player/task_progress.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "game/text_words.h"
#include "modules/player/task/task_rewards.h"

TaskRewardPanel::TaskRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1343));  // 任务奖励
  onTap(getPanelRoot(), &TaskRewardPanel::onTouch);
  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &TaskRewardPanel::refresh);
}

// The popup closes when its task is no longer in the list.
void TaskRewardPanel::refresh() {
  for (const TaskInfo& task : proxy<TaskProxy>().getMainTaskList())
    if (task.typeId == taskTypeId_) return setSubject(task);
  hide();
}

void TaskRewardPanel::setSubject(const TaskInfo& task) {
  taskTypeId_ = task.typeId;
  UIIcon::on(icon_).updateData({GamePowerConfig::Other, task.conf.num("icon")}, {.isTouchable = false});
  nameTxt_.setText(task.conf.text("name"));
  RichLabel::on(progressTxt_).setString({taskProgress(task)});
  ComponentUtils::renderRewards(rewards_, taskRewards(task.conf));
}
