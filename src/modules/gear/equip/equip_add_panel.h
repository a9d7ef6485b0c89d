// The equipment house: every piece that no general wears. More room costs gold.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/gear/equip_piece.h"
#include "component/widget/question.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipAddPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipAddPanel";
  explicit EquipAddPanel(const PanelPlace& place);

 private:
  struct Cell {
    Node& root;
    EquipPiece& piece = root.getOrAttach<EquipPiece>();
    Text& state = root.find("stateTxt");
  };
  void refresh();
  void updateNums(int room);  // and the offer of more room. `room`: how many pieces the house can hold
  void onShowHandler() override { refresh(); }
  void drawCell(Cell& cell, const EquipInfo& equip);
  void onPiece(int64_t id);
  std::optional<Offer> moreRoomOffer() const;

  ListView& list_ = find("list");
  Text& num_ = find("numTxt");
  Button& addBtn_ = find("addBtn");
};
