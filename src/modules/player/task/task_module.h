// The player's tasks: those of the story and its branches, and the exploits of the day.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class TaskModule : public BasicModule {
 public:
  TaskModule();
};

class TaskPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TaskPanel";
  explicit TaskPanel(const PanelPlace& place);
  void refresh();

 private:
  void onShowHandler() override;
  bool isUnlocked(std::string_view panel) const;
  UITabControl tabs{*this};
};
