#include "modules/gear/equip/equip_module.h"

#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "modules/gear/equip/equip_add_panel.h"
#include "modules/gear/equip/equip_hero_change_panel.h"
#include "modules/gear/equip/equip_hero_genghuan_panel.h"
#include "modules/gear/equip/equip_hero_up_panel.h"
#include "modules/gear/equip/equip_info_panel.h"
#include "modules/gear/equip/equip_main_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "modules/gear/equip/equip_up_panel.h"

EquipModule::EquipModule() {
  moduleLevel = ModuleLevel::FREE_LEVEL;
  uiLayerName = ModuleLayer::UI_3_LAYER;
  showActionType = ModuleShowType::LEFT;
  panels<EquipHeroChangePanel, EquipMainPanelNewPanel, EquipSelectPanel, EquipUpNewPanel, EquipAddPanel,
         EquipHeroGenghuanPanel, EquipHeroUpPanel, EquipInfoPanel, EquipQualityPanel>();
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipModule::onEquipsChanged);
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipModule::onGeneralsChanged);
  listen(AppEvent::PROXY_UPDATE_EQUIP_VIEW, &EquipModule::onGeneralsChanged);
  listen(AppEvent::PROXY_UPDATE_IMG_VIEW, &EquipModule::onGeneralsChanged);
  listen(AppEvent::PROXY_EQUIP_REFUSED, &EquipModule::onRefused);
  listen(AppEvent::PROXY_EQUIP_STRENGTHENED, &EquipUpNewPanel::playEquipLvUpEffect);
  listen(AppEvent::PROXY_EQUIP_HOUSE, &EquipAddPanel::updateNums);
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

void showGeneral(const GeneralInfo* general, Text& name, Text& level) {
  Row row = ConfigDataManager::find(ConfigData::GeneralsConfig, general ? general->generalId : 0);
  name.setText(general ? std::string(row.text("name")) : TextWords::get(127));
  name.setColor(ColorUtils::getColorByQuality(row.num("color")));
  level.setText(fmt::format("Lv.{}", general ? general->generalLevel : 0));
}

void EquipPiece::showIcon(Node& icon, const EquipInfo& equip) {
  UIIcon::on(icon).updateData({GamePowerConfig::General, equip.typeid_, 1}, {.showNum = false, .isTouchable = false});
}
void EquipPiece::show(const EquipInfo& equip) {
  showIcon(icon, equip);
  name.setText(nameOf(equip));
  name.setColor(ColorUtils::getColorByQuality(equip.quality));
  bonus.setText(equip.upproperty == 0 ? "" : attributeOf(equip.upproperty) + percent(EquipProxy::getBonus(equip)));
}
std::string EquipPiece::nameOf(const EquipInfo& equip) {
  std::string name(ConfigDataManager::find(ConfigData::WarriorsConfig, equip.typeid_).text("name"));
  return equip.upproperty == 0 ? name : fmt::format("{} Lv.{}", name, equip.level);
}
std::string EquipPiece::attributeOf(int attribute) {
  constexpr int firstText = 720;
  return TextWords::get(firstText + attribute);
}
std::string EquipPiece::percent(double bonus) { return fmt::format("+{:.4g}%", bonus * 100); }
