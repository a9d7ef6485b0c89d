#include "modules/gear/parts/parts_module.h"

#include "modules/gear/parts/parts_main_panel.h"

PartsModule::PartsModule() {
  showActionType = ModuleShowType::LEFT;
  panels<PartsMainPanel>();
  listen(AppEvent::PARTS_UPDATE_INFO, &PartsMainPanel::onInitAllPage);
  listen(AppEvent::PARTS_REFUSED, &PartsMainPanel::endFlight);
}
