#include "game/modules/guide.h"
#include "modules/guide/drama/drama_module.h"
#include "modules/guide/guide/guide_module.h"
#include "modules/guide/unlock/unlock_module.h"
#include "modules/subjects.h"

void addGuideModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<DramaModule>(Modules::DramaModule);
  modules.add<GuideModule>(Modules::GuideModule);
  modules.add<UnlockModule>(Modules::UnlockModule);
}
