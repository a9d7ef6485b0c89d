#include "modules/city/role_info/role_info_module.h"

#include "game/proxy/player/role_proxy.h"
#include "modules/city/role_info/role_info_panel.h"

RoleInfoModule::RoleInfoModule() {
  uiLayerName = ModuleLayer::UI_2_LAYER;
  isFullScreen = false;
  takesTouches = false;
  panels<RoleInfoPanel>();
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &RoleInfoPanel::updateView);
  listen(AppEvent::PROXY_UPDATE_ROLE_HEAD, &RoleInfoPanel::updateHead);
}

void RoleInfoModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(UI_Z_ORDER_1);
  getPanel<RoleInfoPanel>().updateView();
}
