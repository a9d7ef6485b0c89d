// One piece of equipment, with what can be done about it.
#pragma once
#include "component/widget/gear/equip_piece.h"
#include "modules/gear/equip/equip_module.h"

class EquipInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipInfoPanel";
  explicit EquipInfoPanel(const PanelPlace& place);
  // `from`: where the player returns to from what the buttons open. Worn pieces are changed, others are put on.
  struct Open {
    BasicPanel& from;
    EquipInfo equip;
  };
  void onShow(const Open& open);

 private:
  void onChange();
  void onUp();

  BasicPanel* from_ = nullptr;
  EquipInfo equip_;
  EquipPiece& piece = getPanelRoot().as<EquipPiece>();
  Text& info = find("infoTxt");
  Button& changeBtn = find("changeBtn");
  Button& upBtn = find("upBtn");
};
