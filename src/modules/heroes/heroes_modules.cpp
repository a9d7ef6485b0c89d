#include "component/widget/heroes/ui_hero_info_panel.h"
#include "component/widget/ui_icon.h"
#include "game/modules/heroes.h"
#include "modules/heroes/hero/hero_module.h"
#include "modules/heroes/hero_get/hero_get_module.h"
#include "modules/heroes/hero_hall/hero_hall_module.h"
#include "modules/heroes/hero_pokedex/hero_pokedex_module.h"
#include "modules/heroes/hero_train/hero_train_module.h"
#include "modules/heroes/pub/pub_module.h"
#include "modules/subjects.h"

void addHeroesModules(ModuleRegistry& modules) {
  UIIcon::setDetails(GamePowerConfig::Hero, handler(&UIHeroInfoPanel::showOf));
  // One line for each screen.
  modules.add<HeroModule>(Modules::HeroModule);
  modules.add<HeroGetModule>(Modules::HeroGetModule);
  modules.add<HeroHallModule>(Modules::HeroHallModule);
  modules.add<HeroPokedexModule>(Modules::HeroPokedexModule);
  modules.add<HeroTrainModule>(Modules::HeroTrainModule);
  modules.add<PubModule>(Modules::PubModule);
}
