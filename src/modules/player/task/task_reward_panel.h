// A task with what it gives, until the next tap.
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

  int shown_ = 0;  // the type of the task
  Node& icon_ = find("icon");
  Node& rewards_ = find("rewards");
  Text& nameTxt_ = find("nameTxt");
  Text& progressTxt_ = find("progressTxt");
};
