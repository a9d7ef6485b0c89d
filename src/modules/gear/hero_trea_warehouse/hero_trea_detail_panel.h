// A treasure that lies in the warehouse: it may be worn or resolved.
#pragma once
#include "component/screen/basic_panel.h"

class HeroTreaDetailPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreaDetailPanel";
  explicit HeroTreaDetailPanel(const PanelPlace& place);
  void setSubject(int64_t id);

 private:
  void updateView();
  void onWear();
  void onResolve();
  int64_t treasureId_ = 0;
};
