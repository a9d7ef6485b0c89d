// Who is to command a post: the generals who command none.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipHeroGenghuanPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipHeroGenghuanPanel";
  explicit EquipHeroGenghuanPanel(const PanelPlace& place);
  void setSubject(int position) {
    position_ = position;
    chosenId_ = 0;
  }

 private:
  struct Cell {
    Node& root;
    Sprite& ground = root.find("ground");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Node& chosen = root.find("chosenImg");
  };
  void onShowHandler() override { refresh(); }
  void refresh();
  void drawCell(Cell& cell, const GeneralInfo& general);
  void onGeneral(int generalId);
  void onChange();

  int position_ = 1;  // the post
  int chosenId_ = 0;  // the general who is ticked; 0: none
  ListView& list_ = find("list");
  Button& changeBtn_ = find("changeBtn");
};
