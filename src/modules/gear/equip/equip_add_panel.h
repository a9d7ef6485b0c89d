// The equipment house: every piece that no general wears. More room costs gold.
#pragma once
#include "component/widget/equip_piece.h"
#include "modules/gear/equip/equip_module.h"

class EquipAddPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipAddPanel";
  explicit EquipAddPanel(const PanelPlace& place);
  void refresh();
  void updateNums(int room);

 private:
  struct Cell {
    Button& root;
    EquipPiece& piece = root.as<EquipPiece>();
    Text& state = root.find("stateTxt");
  };
  struct Line {
    Node& root;
    Cell cells[2] = {{root.find("item1")}, {root.find("item2")}};
  };
  void onShowHandler() override { refresh(); }
  void drawLine(Line& line, const std::vector<EquipInfo>& equips, int);
  void onPiece(const EquipInfo& equip);
  void onEnlarge();

  ListView& list = find("list");
  Text& num = find("numTxt");
  Text& emptyTxt = find("emptyTxt");
  Button& addBtn = find("addBtn");
};
