#include "modules/gear/parts/parts_module.h"

#include "modules/gear/parts/parts_main_panel.h"

PartsModule::PartsModule() {
  moduleLevel = ModuleLevel::FREE_LEVEL;
  uiLayerName = ModuleLayer::UI_3_LAYER;
  showActionType = ModuleShowType::LEFT;
  reshowPanels = true;
  panels<PartsMainPanel>();
  listen(AppEvent::PARTS_UPDATE_INFO, &PartsMainPanel::onInitAllPage);
  listen(AppEvent::PARTS_REFUSED, &PartsMainPanel::removeMask);
}
