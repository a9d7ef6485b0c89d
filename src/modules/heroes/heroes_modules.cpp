#include "component/widget/ui_hero_info_panel.h"
#include "component/widget/ui_icon.h"
#include "modules/subjects.h"

void addHeroesModules([[maybe_unused]] ModuleRegistry& modules) {
  UIIcon::setDetails(GamePowerConfig::Hero, handler(&UIHeroInfoPanel::showOf));
  // A line for each.
}
