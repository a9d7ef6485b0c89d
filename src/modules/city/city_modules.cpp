#include "game/modules/city.h"
#include "modules/city/barrack/barrack_module.h"
#include "modules/city/big_station/big_station_module.h"
#include "modules/city/institute/military_module.h"
#include "modules/city/main_scene/main_scene_module.h"
#include "modules/city/role_info/role_info_module.h"
#include "modules/city/science/science_module.h"
#include "modules/city/toolbar/toolbar_module.h"
#include "modules/city/warehouse/warehouse_module.h"
#include "modules/subjects.h"

void addCityModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<BarrackModule>(Modules::BarrackModule);
  modules.add<BigStationModule>(Modules::BigStationModule);
  modules.add<MainSceneModule>(Modules::MainSceneModule);
  modules.add<MilitaryModule>(Modules::MilitaryModule);
  modules.add<RoleInfoModule>(Modules::RoleInfoModule);
  modules.add<ScienceMuseumModule>(Modules::ScienceMuseumModule);
  modules.add<ToolbarModule>(Modules::ToolbarModule);
  modules.add<WarehouseModule>(Modules::WarehouseModule);
}
