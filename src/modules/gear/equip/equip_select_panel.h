// What one place of a general's equipment may hold: the piece that he wears, and all others that fit.
#pragma once
#include "component/widget/gear/equip_piece.h"
#include "modules/gear/equip/equip_main_panel.h"

class EquipSelectPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipSelectPanel";
  explicit EquipSelectPanel(const PanelPlace& place);
  void setSubject(const EquipPlace& place) {
    place_ = place;
    chosenId_ = 0;
  }

 private:
  struct Cell {
    Node& root;
    EquipPiece& piece = root.getOrAttach<EquipPiece>();
    Node& chosen = root.find("chosenImg");
    Text& state = root.find("stateTxt");
  };
  void onShowHandler() override;
  void wearResp();  // called at every change of the equipment
  void drawWorn();
  void drawList();
  void drawCell(Cell& cell, const EquipInfo& equip);
  void onPiece(int64_t id);
  void onChange();
  void onTakeOff(int64_t id);

  EquipPlace place_;      // the place for which the player chooses
  int64_t wornId_ = 0;    // the piece that is worn there; 0: none
  int64_t chosenId_ = 0;  // the piece that is ticked in the list; 0: none
  Node& wornPiece_ = find("worn");
  const Vec2 wornHome_ = wornPiece_.position();
  Text& holder_ = find("worn/holderTxt");
  Text& nobody_ = find("nobodyTxt");
  ListView& list_ = find("list");
  Button& takeOffBtn_ = find("takeOffBtn");
  Button& changeBtn_ = find("changeBtn");
};
