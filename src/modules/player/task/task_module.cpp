#include "modules/player/task/task_module.h"

#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/text_words.h"

namespace {

enum Tab { MAIN, EXPLOITS, DAILY, BOUNTY };  // in the order in which TaskPanel adds its tabs

}  // namespace

TaskPanel::TaskPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("task");
  tabs_.add<MainTaskPanel>(TextWords::get(1301));      // 主线任务
  tabs_.add<TaskExploitPanel>(TextWords::get(13031));  // 战功任务
  tabs_.add<TaskDailyPanel>(TextWords::get(1348));     // 日常任务
  tabs_.add<TaskBountyPanel>(TextWords::get(1349));    // 每日悬赏
  tabs_.condition = handler(this, &TaskPanel::isUnlockedOrSay);

  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &TaskPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &TaskPanel::refresh);  // it holds the points, and a new level opens tabs
}

bool TaskPanel::isUnlockedOrSay(std::string_view panel) const {
  return panel != TaskExploitPanel::NAME || proxy<RoleProxy>().isOpenOrSay(FunctionId::EXPLOIT_TASKS);
}

// Without main tasks the screen begins with the exploits.
void TaskPanel::onShowHandler() {
  bool hasMain = !proxy<TaskProxy>().getMainTaskList().empty();
  if (hasMain || !proxy<RoleProxy>().isOpen(FunctionId::EXPLOIT_TASKS)) {
    tabs_.setDefault<MainTaskPanel>();
  } else {
    tabs_.setDefault<TaskExploitPanel>();
  }
  refresh();
}

void TaskPanel::refresh() {
  const TaskProxy& tasks = proxy<TaskProxy>();
  auto groups = tasks.getMainTaskList2();  // the story, its branches, feats
  bool hasOnlyBranches = groups.size() == 1 && groups[0][0].line() == TaskInfo::BRANCH;
  bool hasExploits = proxy<RoleProxy>().isOpen(FunctionId::EXPLOIT_TASKS);
  tabs_.strip().setVisible(MAIN, !groups.empty() || !hasExploits);
  tabs_.strip().tab(MAIN).setText(TextWords::get(hasOnlyBranches ? 1341 : 1301));  // 支线任务 / 主线任务

  // How many rewards wait on each page; on the last two it is one at most. TaskProxy calls the tasks of the day active,
  // and the bounties daily.
  tabs_.strip().setItemCount(MAIN, tasks.getCont1());
  tabs_.strip().setItemCount(EXPLOITS, tasks.getCont2());
  tabs_.strip().setItemCount(DAILY, tasks.getActiveState());
  tabs_.strip().setItemCount(BOUNTY, tasks.getDailyStatus() == TaskProxy::DailyStatus::FINISHED);
}
