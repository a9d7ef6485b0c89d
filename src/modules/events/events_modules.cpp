#include "game/modules.h"
#include "modules/events/exams/exam_modules.h"
#include "modules/events/parts_god/parts_god_module.h"
#include "modules/subjects.h"

void addEventsModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<PartsGodModule>(Modules::PartsGodModule);
  modules.add<ProvincialExamModule>(Modules::ProvincialExamModule);
  modules.add<PalaceExamModule>(Modules::PalaceExamModule);
}
