#include "modules/gear/equip/equip_info_panel.h"

#include "framework/config_data_manager.h"
#include "modules/gear/equip/equip_main_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "modules/gear/equip/equip_up_panel.h"

EquipInfoPanel::EquipInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle("装备");
  onTap(changeBtn_, &EquipInfoPanel::onChange);
  onTap(upBtn_, &EquipInfoPanel::onStrengthen);
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipInfoPanel::refresh);
  module().getPanel<EquipMainPanelNewPanel>().exposeToGuide("upBtn", upBtn_);  // guides look for it there
}

void EquipInfoPanel::setSubject(const Open& open) {
  openedFrom_ = &open.openedFrom;
  pieceId_ = open.id;
  refresh();
}

// The panel follows its piece until that is gone.
void EquipInfoPanel::refresh() {
  const EquipInfo* piece = shownPiece();
  if (!piece) return hide();
  piece_.show(*piece);
  info_.setText(ConfigDataManager::find(ConfigData::WarriorsConfig, piece->typeid_).text("info"));
  changeBtn_.setText(piece->position > 0 ? TextWords::get(420018) : "穿戴");  // 更换
  // A voucher can't be worn: it only feeds other pieces.
  changeBtn_.setVisible(!piece->isVoucher());
  upBtn_.setVisible(!piece->isVoucher());
}

// A piece from the house isn't put on at once: the player goes on to a general, and taps a place there.
void EquipInfoPanel::onChange() {
  const EquipInfo* piece = shownPiece();
  hide();
  if (piece && piece->position > 0) {
    module().showInstead<EquipSelectPanel>(*openedFrom_, EquipPlace{piece->position, piece->upproperty});
  } else {
    module().showInstead<EquipMainPanelNewPanel>(*openedFrom_);
  }
}

void EquipInfoPanel::onStrengthen() {
  hide();
  module().showInstead<EquipUpNewPanel>(*openedFrom_, pieceId_);
}
