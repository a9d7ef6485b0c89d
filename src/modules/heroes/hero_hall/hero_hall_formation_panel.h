// The twenty formations, four in a row. Barracks open them; what is learnt can be raised.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "platform/scene/sprite.h"

class HeroHallFormationPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroHallFormationPanel";
  explicit HeroHallFormationPanel(const PanelPlace& place) : BasicPanel(place) {
    listen(AppEvent::PROXY_HEROZF_UPDATE_VIEW, &HeroHallFormationPanel::onShowHandler);
  }

 private:
  struct Cell {
    Node& root;
    Sprite& picture = root.find("img");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
  };
  struct Line {
    Node& root;
    Text& title = root.find("titleTxt");
    Cell cells[4] = {{root.find("cell1")}, {root.find("cell2")}, {root.find("cell3")}, {root.find("cell4")}};
  };
  void onShowHandler() override;
  void drawTier(Line& line, const int& tier);
  void onFormation(int id);
};
