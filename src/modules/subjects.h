// The screens of the running game, by subject. A new one gets its line in the file of its subject: army/army_modules.cpp.
#pragma once
#include "component/screen/module_registry.h"

void addStartModules(ModuleRegistry& modules);
void addPlayerModules(ModuleRegistry& modules);
void addCityModules(ModuleRegistry& modules);
void addArmyModules(ModuleRegistry& modules);
void addHeroesModules(ModuleRegistry& modules);
void addGearModules(ModuleRegistry& modules);
void addWorldModules(ModuleRegistry& modules);
void addWarModules(ModuleRegistry& modules);
void addSocialModules(ModuleRegistry& modules);
void addLegionModules(ModuleRegistry& modules);
void addTradeModules(ModuleRegistry& modules);
void addEventsModules(ModuleRegistry& modules);
void addGuideModules(ModuleRegistry& modules);

void addAllModules(ModuleRegistry& modules);
