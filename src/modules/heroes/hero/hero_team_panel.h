// Heroes change places of the lineup when the player drags one onto another.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/i_drag.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroTeamPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTeamPanel";
  explicit HeroTeamPanel(const PanelPlace& place);

 private:
  struct Tile {
    Node& root;
    Node& icon = root.find("iconImg");
    Node& lock = root.find("lock");
    Sprite& number = root.find("number");
    Text& caption = root.find("descLab");
  };
  void initPosView();  // called after each answer, too: a hero whose move was refused goes back to his place
  void drawNumber(int post);
  void onShowHandler() override { initPosView(); }
  bool isPostOpen(int post);
  bool onSwap(const DragSwap& swap);  // false if nothing was sent: then the tiles go back

  std::vector<Tile> tiles_ = findNumbered<Tile>("Img", HeroProxy::ITEM_COUNT);
  IDrag drag_{{&tiles_[0].root, &tiles_[1].root, &tiles_[2].root, &tiles_[3].root, &tiles_[4].root, &tiles_[5].root}};
};
