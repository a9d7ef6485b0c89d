#include "modules/gear/equip/equip_module.h"

#include "modules/gear/equip/equip_add_panel.h"
#include "modules/gear/equip/equip_hero_change_panel.h"
#include "modules/gear/equip/equip_hero_genghuan_panel.h"
#include "modules/gear/equip/equip_hero_up_panel.h"
#include "modules/gear/equip/equip_info_panel.h"
#include "modules/gear/equip/equip_main_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "modules/gear/equip/equip_up_panel.h"

EquipModule::EquipModule() {
  showActionType = ModuleShowType::LEFT;
  panels<EquipHeroChangePanel, EquipMainPanelNewPanel, EquipSelectPanel, EquipUpNewPanel, EquipAddPanel,
         EquipHeroGenghuanPanel, EquipHeroUpPanel, EquipInfoPanel, EquipQualityPanel>();
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipModule::onEquipsChanged);
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipModule::onGeneralsChanged);
  listen(AppEvent::PROXY_UPDATE_EQUIP_VIEW, &EquipModule::onGeneralsChanged);
  listen(AppEvent::PROXY_UPDATE_IMG_VIEW, &EquipModule::onGeneralsChanged);
  listen(AppEvent::PROXY_EQUIP_REFUSED, &EquipModule::onRefused);
}

void EquipModule::onEquipsChanged() {
  call(&EquipHeroChangePanel::refresh);
  call(&EquipMainPanelNewPanel::refresh);
  call(&EquipSelectPanel::wearResp);
  call(&EquipUpNewPanel::refresh);
  call(&EquipAddPanel::refresh);
}
void EquipModule::onGeneralsChanged() {
  call(&EquipHeroChangePanel::refresh);
  call(&EquipMainPanelNewPanel::refresh);
  call(&EquipHeroGenghuanPanel::refresh);
  call(&EquipHeroUpPanel::refresh);
}
// Generals that the player has drawn onto each other go back to their posts.
void EquipModule::onRefused() { call(&EquipHeroChangePanel::refresh); }
