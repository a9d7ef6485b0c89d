#include "modules/gear/equip/equip_hero_genghuan_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "framework/config_data_manager.h"
#include "modules/gear/equip/equip_main_panel.h"

EquipHeroGenghuanPanel::EquipHeroGenghuanPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("changeGeneral");
  onGuardedTap(changeBtn_, &EquipHeroGenghuanPanel::onChange);
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipHeroGenghuanPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_EQUIP_VIEW, &EquipHeroGenghuanPanel::refresh);  // souls were reset
  listen(AppEvent::PROXY_UPDATE_IMG_VIEW, &EquipHeroGenghuanPanel::refresh);    // a soul has risen
}

void EquipHeroGenghuanPanel::refresh() {
  auto idleGenerals = proxy<EquipProxy>().getGeneralInfoByStoreHouse();
  if (std::ranges::count(idleGenerals, chosenId_, &GeneralInfo::generalId) == 0) chosenId_ = 0;
  fillCells(list_, idleGenerals, &EquipHeroGenghuanPanel::drawCell, "item");
}

void EquipHeroGenghuanPanel::drawCell(Cell& cell, const GeneralInfo& general) {
  showGeneral(&general, cell.name, cell.level);
  int color = ConfigDataManager::find(ConfigData::GeneralsConfig, general.generalId).num("color");
  TextureManager::updateImageView(cell.ground, fmt::format("images/equip/wujiangBg{}", color));
  cell.chosen.setVisible(general.generalId == chosenId_);
  onGuardedTap(cell.root, &EquipHeroGenghuanPanel::onGeneral, general.generalId);
}

void EquipHeroGenghuanPanel::onGeneral(int generalId) {
  chosenId_ = generalId;
  refresh();
}

void EquipHeroGenghuanPanel::onChange() {
  if (chosenId_ == 0) return GameUi::current().showSysMessage("选择需要出战的武将！");
  if (EquipMainPanelNewPanel::isOpenOrSay(position_)) proxy<EquipProxy>().placeGeneral(chosenId_, position_);
}
