// The six posts with the generals who command them. A tap leads to a general. Two of them change places when the player
// drags one onto the other.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/badge.h"
#include "component/widget/i_drag.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipHeroChangePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipHeroChangePanel";
  explicit EquipHeroChangePanel(const PanelPlace& place);

 private:
  struct Card {
    Node& root;
    Sprite& ground = root.find("ground");
    Sprite& number = root.find("number");
    Node& general = root.find("general");
    Sprite& figure = root.find("general/stage/figure");
    Text& name = root.find("general/nameTxt");
    Text& level = root.find("general/lvTxt");
    Text& bonus1 = root.find("general/bonus1Txt");
    Text& bonus2 = root.find("general/bonus2Txt");
    Node& lock = root.find("lock");
    Text& lockTxt = root.find("lock/txt");
  };
  void refresh();
  void onShowHandler() override { refresh(); }
  void drawCard(Card& card, int position);
  static void drawNumber(Card& card, int position);
  void onCard(int position);
  bool onSwap(const DragSwap& swap);
  void onHeld(int position);
  void onTarget(int targetPosition);  // 0: none
  void onHouse();
  void onGallery();

  int draggedPosition_ = 0;  // the post whose card is dragged; 0: none
  std::vector<Card> cards_ = findNumbered<Card>("posts/card", EquipProxy::POSITIONS);
  IDrag drag_{{&cards_[0].root, &cards_[1].root, &cards_[2].root, &cards_[3].root, &cards_[4].root, &cards_[5].root}};
  Button& houseBtn_ = find("houseBtn");
  Badge houseBadge_{find("houseBtn/badge")};
  Button& galleryBtn_ = find("galleryBtn");
};
