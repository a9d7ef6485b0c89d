#include "component/widget/army/ui_soldier_info.h"
#include "component/widget/ui_icon.h"
#include "game/modules/army.h"
#include "modules/army/check_team/check_team_module.h"
#include "modules/army/station/station_module.h"
#include "modules/army/team/team_module.h"
#include "modules/subjects.h"

void addArmyModules(ModuleRegistry& modules) {
  for (int soldiers : {GamePowerConfig::Soldier, GamePowerConfig::SoldierBarrack})
    UIIcon::setDetails(soldiers, handler(&UISoldierInfo::showOf));

  // One line for each screen.
  modules.add<CheckTeamModule>(Modules::CheckTeamModule);
  modules.add<StationModule>(Modules::StationModule);
  modules.add<TeamModule>(Modules::TeamModule);
}
