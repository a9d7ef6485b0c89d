#include "modules/gear/equip/equip_info_panel.h"

#include "framework/config_data_manager.h"
#include "modules/gear/equip/equip_main_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "modules/gear/equip/equip_up_panel.h"

EquipInfoPanel::EquipInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle("装备");
  onTap(changeBtn, &EquipInfoPanel::onChange);
  onTap(upBtn, &EquipInfoPanel::onUp);
  module().getPanel<EquipMainPanelNewPanel>().publish("upBtn", upBtn);  // where guides look for it
}

void EquipInfoPanel::onShow(const Open& open) {
  from_ = &open.from;
  equip_ = open.equip;
  piece.show(equip_);
  info.setText(ConfigDataManager::find(ConfigData::WarriorsConfig, equip_.typeid_).text("info"));
  changeBtn.setText(equip_.position > 0 ? "更换" : "穿戴");
  bool isVoucher = equip_.upproperty == 0;  // only fed to other pieces
  changeBtn.setVisible(!isVoucher);
  upBtn.setVisible(!isVoucher);
}

void EquipInfoPanel::onChange() {
  hide();
  if (equip_.position > 0)
    module().showInstead<EquipSelectPanel>(*from_, EquipPlace{equip_.position, equip_.upproperty});
  else
    module().showInstead<EquipMainPanelNewPanel>(*from_);
}
void EquipInfoPanel::onUp() {
  hide();
  module().showInstead<EquipUpNewPanel>(*from_, equip_.id);
}
