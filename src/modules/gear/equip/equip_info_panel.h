// One piece of equipment, with what can be done about it.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/gear/equip_piece.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipInfoPanel";
  explicit EquipInfoPanel(const PanelPlace& place);
  // `openedFrom`: the panel to which the player returns from those that the buttons open.
  struct Open {
    BasicPanel& openedFrom;
    int64_t id = 0;
  };
  void setSubject(const Open& open);

 private:
  const EquipInfo* shownPiece() const { return proxy<EquipProxy>().getSoldierById(pieceId_); }
  void refresh();
  void onChange();
  void onStrengthen();

  BasicPanel* openedFrom_ = nullptr;
  int64_t pieceId_ = 0;
  EquipPiece& piece_ = getPanelRoot().getOrAttach<EquipPiece>();
  Text& info_ = find("infoTxt");
  Button& changeBtn_ = find("changeBtn");
  Button& upBtn_ = find("upBtn");
};
