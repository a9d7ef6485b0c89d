// A treasure that a place of the lineup wears.
#pragma once
#include "component/screen/basic_panel.h"

class HeroTreasurePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreasurePanel";
  explicit HeroTreasurePanel(const PanelPlace& place);
  void onShow(int64_t id);
  void updateView();

 private:
  void onTrain();
  void onChange();

  int64_t id_ = 0;
};
