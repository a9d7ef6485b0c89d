// The player's friends, their blessings, and the places of the world map that he has marked.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"

class FriendModule : public BasicModule {
 public:
  FriendModule();
};

class FriendPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "FriendPanel";
  explicit FriendPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { onUpdateCount(); }
  void onUpdateCount();
  UITabControl tabs_{*this};
};
