#include "game/modules/guide.h"
#include "modules/guide/drama/drama_module.h"
#include "modules/guide/guide/guide_module.h"
#include "modules/guide/unlock/unlock_module.h"
#include "modules/subjects.h"

void addGuideModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<DramaModule>(Modules::DramaModule);
  modules.add<GuideModule>(Modules::GuideModule);
  modules.add<UnlockModule>(Modules::UnlockModule);
}
