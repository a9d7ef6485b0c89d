// The equipment house: every piece that no general wears. More room costs gold.
#pragma once
#include "component/widget/gear/equip_piece.h"
#include "modules/gear/equip/equip_module.h"

class EquipAddPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipAddPanel";
  explicit EquipAddPanel(const PanelPlace& place);
  void refresh();

 private:
  struct Cell {
    Node& root;
    EquipPiece& piece = root.as<EquipPiece>();
    Text& state = root.find("stateTxt");
  };
  void updateNums(int room);
  void onShowHandler() override { refresh(); }
  void drawCell(Cell& cell, const EquipInfo& equip);
  void onPiece(const EquipInfo& equip);
  void onEnlarge();

  ListView& list = find("list");
  Text& num = find("numTxt");
  Text& emptyTxt = find("emptyTxt");
  Button& addBtn = find("addBtn");
};
