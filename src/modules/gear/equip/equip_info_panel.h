// One piece of equipment, with what can be done about it.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/gear/equip_piece.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipInfoPanel";
  explicit EquipInfoPanel(const PanelPlace& place);
  // `from`: the panel to which the player returns from those that the buttons open.
  struct Open {
    BasicPanel& from;
    int64_t id = 0;
  };
  void setSubject(const Open& open);

 private:
  const EquipInfo* equip() const { return proxy<EquipProxy>().getSoldierById(id_); }
  void refresh();
  void onChange();
  void onUp();

  BasicPanel* from_ = nullptr;
  int64_t id_ = 0;
  EquipPiece& piece_ = getPanelRoot().getOrAttach<EquipPiece>();
  Text& info_ = find("infoTxt");
  Button& changeBtn_ = find("changeBtn");
  Button& upBtn_ = find("upBtn");
};
