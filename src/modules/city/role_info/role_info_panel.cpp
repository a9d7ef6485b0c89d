#include "modules/city/role_info/role_info_panel.h"

#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/modules/player.h"
#include "game/modules/trade.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/city/role_info/boom_tip.h"

RoleInfoPanel::RoleInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  Node& headBtn = find("top/headBtn");
  Node& warehouse = find("top/warehouseBtn");
  onTap(headBtn, &RoleInfoPanel::onModuleButton, Modules::PersonInfoModule.name);
  onTap(find("top/gold"), &RoleInfoPanel::onModuleButton, Modules::RechargeModule.name);
  onTap(find("top/power"), &RoleInfoPanel::onModuleButton, Modules::FightingCapModule.name);
  if (SDKManager::hasWebPages()) onTap(find("top/vip"), &RoleInfoPanel::onVip);
  onTap(find("top/boom"), &RoleInfoPanel::onBoom);
  onTap(warehouse, &RoleInfoPanel::onWarehouse);

  exposeToGuide("headBtn", headBtn);
  exposeToGuide("warehouseBtn", warehouse);

  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &RoleInfoPanel::updateView);
  listen(AppEvent::PROXY_UPDATE_ROLE_HEAD, &RoleInfoPanel::updateHead);
  listen(AppEvent::PROXY_UPDATE_ICON_EFFECT, &RoleInfoPanel::updateSkillHint);
}

void RoleInfoPanel::updateView() {
  const RoleProxy& role = proxy<RoleProxy>();
  auto attr = [&](int id) { return role.getRoleAttrValue(id); };
  int level = role.getRoleAttrInt(PlayerPowerDefine::POWER_level);

  updateHead();
  updateSkillHint();
  levelTxt_.setText(TextWords::get(Words::level, level));
  nameTxt_.setText(role.getRoleName());

  int64_t energy = attr(PlayerPowerDefine::POWER_energy);
  energyBar_.setProgress(energy, RoleProxy::energyMax);
  energyTxt_.setText(fmt::format("{}/{}", energy, RoleProxy::energyMax));

  updateExp(level);
  vipTxt_.setText(std::to_string(attr(PlayerPowerDefine::POWER_vipLevel)));
  powerTxt_.setText(StringUtils::formatNumberByK3(double(attr(PlayerPowerDefine::POWER_highestCapacity))));
  goldTxt_.setText(std::to_string(attr(PlayerPowerDefine::POWER_gold)));
  updateBoom();
  resources_.update();
}

void RoleInfoPanel::updateHead() {
  head_.updateData({.icon = proxy<RoleProxy>().getHeadId(), .playerId = GameConfig::run().actorid});
}

// The player's head leads to his skills. The arrow says that one of them can be raised.
void RoleInfoPanel::updateSkillHint() { skillArrow_.setPlaying(proxy<SkillProxy>().isEffectTip()); }

void RoleInfoPanel::updateExp(int level) {
  const RoleProxy& role = proxy<RoleProxy>();
  int64_t exp = level > 0 ? role.getRoleAttrValue(PlayerPowerDefine::POWER_exp) : 0;
  int64_t needed = level > 0 ? ConfigDataManager::find(ConfigData::CommanderConfig, level).num("exp") : 0;
  bool isReached = needed > 0 && exp >= needed;
  bool canRise = isReached && level < role.getRoleMaxLevel();

  expBar_.setProgress(exp, needed);
  levelUpArrow_.setPlaying(canRise);
  levelUpShine_.setPlaying(canRise);

  // formatHeldAgainst writes only `exp`, and rounds it so that too little never looks like enough.
  expTxt_.setText(StringUtils::formatHeldAgainst(exp, needed, StringUtils::formatNumberByK4));
  constexpr Color plain = ColorUtils::wordColorDark02, enough = ColorUtils::wordColorDark03;
  expTxt_.setColor(isReached ? enough : plain);
  expNeedTxt_.setText("/" + StringUtils::formatNumberByK4(double(needed)));
}

void RoleInfoPanel::updateBoom() {
  const RoleProxy& role = proxy<RoleProxy>();
  boomTxt_.setText(std::to_string(role.getRoleAttrValue(PlayerPowerDefine::POWER_boom)));
  constexpr Color plain = ColorUtils::wordYellow, low = ColorUtils::wordColorDark04;
  boomTxt_.setColor(role.getBoomState().isLow ? low : plain);
  boomLimitTxt_.setText(TextWords::get(312, role.getRoleAttrValue(PlayerPowerDefine::POWER_boomUpLimit)));  // /{}
}

void RoleInfoPanel::onModuleButton(std::string_view module) { GameUi::current().openModule({std::string(module)}); }
void RoleInfoPanel::onVip() { SDKManager::showWebHtmlView("html/vip.html"); }
void RoleInfoPanel::onWarehouse() {
  ModuleJumpManager::jump(Modules::WarehouseModule);  // says so if the warehouse isn't unlocked yet
}

void RoleInfoPanel::onBoom() {
  UITip::show(handler([] { return UITip::Content{boomTipLines()}; }));
}
