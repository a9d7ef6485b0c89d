#include "game/modules.h"
#include "modules/legion/apply/legion_apply_module.h"
#include "modules/legion/scene/legion_scene_module.h"
#include "modules/subjects.h"

void addLegionModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<LegionApplyModule>(Modules::LegionApplyModule);
  modules.add<LegionSceneModule>(Modules::LegionSceneModule);
}
