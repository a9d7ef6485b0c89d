// The bag's frame: a strip of tabs over the items of each kind.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "modules/player/bag/bag_module.h"

class BagPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BagPanel";
  explicit BagPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};
