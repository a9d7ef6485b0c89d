#include "modules/trade/recharge/recharge_module.h"

#include "modules/trade/recharge/recharge_panel.h"

RechargeModule::RechargeModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  showActionType = ModuleShowType::LEFT;
  addPanels<RechargePanel>();
}

// The recharge screen is opened from popups of its own layer, and has to lie above them.
void RechargeModule::onOpenModule(const ExtraMsg&) { setLocalZOrder(UI_Z_ORDER_12); }
