// A popup with a task and its rewards. Any tap closes it.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/player/task_proxy.h"

class TaskRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TaskRewardPanel";
  explicit TaskRewardPanel(const PanelPlace& place);
  void setSubject(const TaskInfo& task);

 private:
  void onTouch() { hide(); }
  void refresh();

  int taskTypeId_ = 0;
  Node& icon_ = find("icon");
  Node& rewards_ = find("rewards");
  Text& nameTxt_ = find("nameTxt");
  Text& progressTxt_ = find("progressTxt");
};
