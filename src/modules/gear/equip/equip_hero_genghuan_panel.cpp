#include "modules/gear/equip/equip_hero_genghuan_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "framework/config_data_manager.h"

EquipHeroGenghuanPanel::EquipHeroGenghuanPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("zhihuiwujiang");
  onTap(changeBtn, &EquipHeroGenghuanPanel::onChange);
}

void EquipHeroGenghuanPanel::onShow(int position) {
  position_ = position;
  refresh();
}
void EquipHeroGenghuanPanel::refresh() {
  chosen_ = 0;
  auto idle = proxy<EquipProxy>().getGeneralInfoByStoreHouse();
  emptyTxt.setVisible(idle.empty());
  cells(list, idle, &EquipHeroGenghuanPanel::drawCell, "item");
}
void EquipHeroGenghuanPanel::drawCell(Cell& cell, const GeneralInfo& general) {
  showGeneral(&general, cell.name, cell.level);
  int color = ConfigDataManager::find(ConfigData::GeneralsConfig, general.generalId).num("color");
  TextureManager::updateImageView(cell.ground, fmt::format("images/equip/wujiangBg{}", color));
  cell.chosen.setVisible(general.generalId == chosen_);
  onTap(cell.root, &EquipHeroGenghuanPanel::onGeneral, general.generalId);
}

void EquipHeroGenghuanPanel::onGeneral(int generalId) {
  chosen_ = generalId;
  auto idle = proxy<EquipProxy>().getGeneralInfoByStoreHouse();
  cells(list, idle, &EquipHeroGenghuanPanel::drawCell, "item");
}
void EquipHeroGenghuanPanel::onChange() {
  if (chosen_ == 0) return GameUi::current().showSysMessage("选择需要出战的武将！");
  proxy<EquipProxy>().placeGeneral(chosen_, position_);
}
