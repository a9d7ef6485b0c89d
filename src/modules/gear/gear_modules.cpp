#include "game/modules.h"
#include "modules/gear/consigliere/consigliere_module.h"
#include "modules/gear/consigliere_img/consigliere_img_module.h"
#include "modules/subjects.h"

void addGearModules([[maybe_unused]] ModuleRegistry& modules) {
  // A line for each.
  modules.add<ConsigliereImgModule>(Modules::ConsigliereImgModule);
  modules.add<ConsigliereModule>(Modules::ConsigliereModule);
}
