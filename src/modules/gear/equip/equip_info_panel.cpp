#include "modules/gear/equip/equip_info_panel.h"

#include "framework/config_data_manager.h"
#include "modules/gear/equip/equip_main_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "modules/gear/equip/equip_up_panel.h"

EquipInfoPanel::EquipInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle("装备");
  onHarmlessTap(changeBtn_, &EquipInfoPanel::onChange);
  onHarmlessTap(upBtn_, &EquipInfoPanel::onUp);
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipInfoPanel::refresh);
  module().getPanel<EquipMainPanelNewPanel>().exposeToGuide("upBtn", upBtn_);  // guides look for it there
}

void EquipInfoPanel::setSubject(const Open& open) {
  from_ = &open.from;
  id_ = open.id;
  refresh();
}

// The panel follows its piece until that is gone.
void EquipInfoPanel::refresh() {
  const EquipInfo* now = equip();
  if (!now) return hide();
  piece_.show(*now);
  info_.setText(ConfigDataManager::find(ConfigData::WarriorsConfig, now->typeid_).text("info"));
  changeBtn_.setText(now->position > 0 ? TextWords::get(420018) : "穿戴");  // 更换
  // A voucher can't be worn: it only feeds other pieces.
  changeBtn_.setVisible(!now->isVoucher());
  upBtn_.setVisible(!now->isVoucher());
}

// A piece from the house isn't put on at once: the player goes on to a general, and taps a place there.
void EquipInfoPanel::onChange() {
  const EquipInfo* now = equip();
  hide();
  if (now && now->position > 0) {
    module().showInstead<EquipSelectPanel>(*from_, EquipPlace{now->position, now->upproperty});
  } else {
    module().showInstead<EquipMainPanelNewPanel>(*from_);
  }
}

void EquipInfoPanel::onUp() {
  hide();
  module().showInstead<EquipUpNewPanel>(*from_, id_);
}
