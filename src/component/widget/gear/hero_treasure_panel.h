// A treasure that a place of the lineup wears, until it is taken off.
//
//   module().show<HeroTreasurePanel>(treasure.id);
#pragma once
#include "component/screen/basic_panel.h"

class HeroTreasurePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreasurePanel";
  explicit HeroTreasurePanel(const PanelPlace& place);
  void setSubject(int64_t id);

 private:
  void updateView();
  void onTrain();
  void onChange();

  int64_t treasureDbId_ = 0;
};
