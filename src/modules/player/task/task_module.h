// The player's tasks: those of the story and its branches, the exploits of the day, and the daily ones.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "modules/player/task/main_task_panel.h"
#include "modules/player/task/task_bounty_panel.h"
#include "modules/player/task/task_daily_panel.h"
#include "modules/player/task/task_exploit_panel.h"
#include "modules/player/task/task_reward_panel.h"

class TaskPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TaskPanel";
  explicit TaskPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  bool isUnlockedOrSay(std::string_view panel) const;
  void refresh();

  UITabControl tabs_{*this};
};

using TaskModule = ScreenOf<ModuleShowType::LEFT, TaskPanel, TaskRewardPanel, TaskShowInfoPanel>;
