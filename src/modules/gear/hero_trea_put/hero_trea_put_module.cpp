#include "modules/gear/hero_trea_put/hero_trea_put_module.h"

#include "game/modules.h"
#include "modules/gear/hero_trea_put/hero_trea_put_panel.h"

HeroTreaPutModule::HeroTreaPutModule() {
  showActionType = ModuleShowType::Animation;
  panels<HeroTreaPutPanel>();
  listen(AppEvent::PROXY_TREASURE_PUT, &HeroTreaPutModule::hideSelf);
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroTreaPutPanel::updateView);
}

void HeroTreaPutModule::onOpenModule(const ExtraMsg& extraMsg) {
  if (const HeroTreaPutOpen* slot = extraMsg.get(Modules::HeroTreaPutModule)) slot_ = *slot;
}
