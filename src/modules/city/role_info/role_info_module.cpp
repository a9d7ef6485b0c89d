#include "modules/city/role_info/role_info_module.h"

#include "modules/city/role_info/role_info_panel.h"

RoleInfoModule::RoleInfoModule() {
  uiLayerName = ModuleLayer::UI_2_LAYER;
  isFullScreen = false;
  blocksTouches_ = false;
  addPanels<RoleInfoPanel>();
}

void RoleInfoModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(UI_Z_ORDER_1);  // below the toolbar, whose popups cover this bar
}
