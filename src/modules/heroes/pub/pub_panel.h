// The tavern's frame, with what waits behind each tab.
#pragma once
#include "component/widget/ui_tab_control.h"

class PubPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PubPanel";
  explicit PubPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateTabItemCount(); }
  void updateTabItemCount();
  bool isUnlockedOrSay(std::string_view panel);
  void onTab();
  UITabControl tabs_{*this};
};
