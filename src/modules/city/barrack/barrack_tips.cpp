#include "modules/city/barrack/barrack_tips.h"

#include "component/screen/basic_module.h"
#include "framework/config_data_manager.h"
#include "game/module_jump_manager.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/text_words.h"
#include "modules/city/barrack/recruiting_panel.h"
#include "modules/city/production_module.h"

BarrackSoldierTipPanel::BarrackSoldierTipPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(8006));  // 兵种特性
}

void BarrackSoldierTipPanel::setSubject(int soldierId) {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, soldierId);
  // Each text of the popup is named after its column. `auar1` and `auar2` are auras.
  for (const char* column : {"skillinfo", "restrain1", "restrain2", "auar1", "auar2"})
    setText(column, kind.text(column, ""));
  find("auarCaption")->setVisible(!kind.text("auar1", "").empty());
}

BarrackTipPanel::BarrackTipPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(362));  // 队列已满
  onGuardedTap(vipBtn_, &BarrackTipPanel::onVip);
  onTap(quickBtn_, &BarrackTipPanel::onSpeedUp);
  listen(AppEvent::PROXY_BUILDING_UPDATE, &BarrackTipPanel::onBuildingChanged);
}

// If an order ends while the player reads this, the queue has room again.
void BarrackTipPanel::onBuildingChanged() {
  if (!proxy<BuildingProxy>().isQueueFull(module<ProductionModule>().pos())) hide();
}

void BarrackTipPanel::onShowHandler() {
  bool canRaiseVip = proxy<VipProxy>().getVipLevel() < VipProxy::getMaxVIPLv();
  vipBtn_.setVisible(canRaiseVip);
  vipTxt_.setVisible(canRaiseVip);
  // Opposite the VIP button, or alone in the middle.
  quickBtn_.setX(canRaiseVip ? getPanelRoot().width() - vipBtn_.x() : getPanelRoot().width() / 2);
}

void BarrackTipPanel::onVip() {
  ModuleJumpManager::toRecharge();
  hide();
}

void BarrackTipPanel::onSpeedUp() {
  module().getMainPanel()->selectTab(RecruitingPanel::NAME);
  module().callIfShown(&RecruitingPanel::playEffect);  // points at the button that speeds up
  hide();
}
