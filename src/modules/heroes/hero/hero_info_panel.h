// All about one hero of the lineup, with his war arts.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/fact_line.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroInfoPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroInfoPanel";
  explicit HeroInfoPanel(const PanelPlace& place);
  void setSubject(int position);
  void onClosePanelHandler() override { hide(); }

 private:
  void onShowHandler() override { onUpdate(); }
  void onUpdate();
  void draw(const HeroInfo& hero);

  int64_t heroDbId_ = 0;
  std::vector<FactLine> attributes_ = findNumbered<FactLine>("topPanel/attribute", 6);
  ListView& artList_ = find("artList");
};
