// The tasks of the day: what the player does anyway earns him points, and these open five chests, one after the other.
// TaskProxy calls them the active tasks; its daily ones are the bounties.
#pragma once
#include "component/screen/basic_panel.h"
#include "modules/player/task/task_points.h"

class TaskDailyPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TaskDailyPanel";
  explicit TaskDailyPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refresh(); }
  void refresh();
  void drawChest(TaskChest& cell, const Row& chest);
  void drawTask(TaskPointsRow& line, const TaskInfo& task);
  void showChestRewards(const Row& chest);
  void takeChest(int chestId);
  void onGo(const Row& task) { goToTask(*this, task); }

  TaskPoints top_{find("top")};
  ListView& list_ = find("list");
};
