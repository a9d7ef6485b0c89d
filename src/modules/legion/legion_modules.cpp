#include "game/modules/legion.h"
#include "modules/legion/apply/legion_apply_module.h"
#include "modules/legion/combat/legion_combat_center_module.h"
#include "modules/legion/donation/donation_panels.h"
#include "modules/legion/gift/legion_gift_module.h"
#include "modules/legion/help/legion_help_module.h"
#include "modules/legion/news/legion_advice_module.h"
#include "modules/legion/scene/legion_scene_module.h"
#include "modules/legion/settings/legion_module.h"
#include "modules/legion/shop/legion_shop_module.h"
#include "modules/legion/task/legion_task_module.h"
#include "modules/legion/welfare/legion_welfare_module.h"
#include "modules/subjects.h"

void addLegionModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<LegionAdviceModule>(Modules::LegionAdviceModule);
  modules.add<LegionApplyModule>(Modules::LegionApplyModule);
  modules.add<LegionCombatCenterModule>(Modules::LegionCombatCenterModule);
  modules.add<LegionGiftModule>(Modules::LegionGiftModule);
  modules.add<LegionHallModule>(Modules::LegionHallModule);
  modules.add<LegionHelpModule>(Modules::LegionHelpModule);
  modules.add<LegionModule>(Modules::LegionModule);
  modules.add<LegionSceneModule>(Modules::LegionSceneModule);
  modules.add<LegionScienceTechModule>(Modules::LegionScienceTechModule);
  modules.add<LegionShopModule>(Modules::LegionShopModule);
  modules.add<LegionTaskModule>(Modules::LegionTaskModule);
  modules.add<LegionWelfareModule>(Modules::LegionWelfareModule);
}
