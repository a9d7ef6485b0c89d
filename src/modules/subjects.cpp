#include "modules/subjects.h"

void addAllModules(ModuleRegistry& modules) {
  for (auto add : {addStartModules, addPlayerModules, addCityModules, addArmyModules, addHeroesModules, addGearModules,
                   addWorldModules, addWarModules, addSocialModules, addLegionModules, addTradeModules,
                   addEventsModules, addGuideModules})
    add(modules);
}
