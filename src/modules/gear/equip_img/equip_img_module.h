// The gallery of the generals: every one there is, whether the player has him or not.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/fact_line.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipImgPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipImgPanel";
  explicit EquipImgPanel(const PanelPlace& place);

 private:
  struct Card {
    Node& root;
    Sprite& ground = root.find("ground");
    Text& name = root.find("nameTxt");
    Node& shade = root.find("shade");
  };
  void onShowHandler() override;
  void onTouch(const TouchEvent& touch);
  void choose(int general);
  void placeCards(float seconds);
  void drawFacts();

  int general_ = 1;  // whose card is in the middle; the first general is 1
  Node& info_ = find("info");
  Text& name_ = find("info/nameTxt");
  Text& level_ = find("info/lvTxt");
  std::vector<FactLine> facts_ = findNumbered<FactLine>("info/fact", int(EquipProxy::ATTRIBUTES.size()));
  Node& row_ = find("cards");
  std::vector<Node*> cards_;
};

using EquipImgModule = ScreenOf<ModuleShowType::LEFT, EquipImgPanel>;
