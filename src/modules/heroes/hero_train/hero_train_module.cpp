#include "modules/heroes/hero_train/hero_train_module.h"

#include "game/modules/heroes.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/heroes/hero_train/hero_lv_up_panel.h"
#include "modules/heroes/hero_train/hero_star_up_panel.h"
#include "modules/heroes/hero_train/hero_strategics_panel.h"
#include "modules/heroes/hero_train/hero_strategics_popups.h"
#include "modules/heroes/hero_train/hero_train_panel.h"

HeroTrainModule::HeroTrainModule() {
  showActionType = ModuleShowType::LEFT;
  panels<HeroTrainPanel, HeroLvUpPanel, HeroStarUpPanel, HeroStrategicsPanel, HeroStrategicsUpPanel,
         HeroStrategicsCheckPanel>();
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroTrainModule::onHeroUpdate);
}

void HeroTrainModule::onOpenModule(const ExtraMsg& extraMsg) {
  if (const HeroTrainOpen* open = extraMsg.get(Modules::HeroTrainModule))
    isLineup_ = open->isLineup, heroDbId_ = open->heroDbId;
  // A jump names nobody: the lineup's first hero is as good as any.
  for (int post = 1; !hero() && post <= HeroProxy::ITEM_COUNT; ++post)
    if (const HeroInfo* found = proxy<HeroProxy>().getHeroInfoWithPos(post)) heroDbId_ = found->heroDbId;
  call(&HeroTrainPanel::checkHeroLv);
}

void HeroTrainModule::setHero(int64_t heroDbId) {
  heroDbId_ = heroDbId;
  call(&HeroTrainPanel::checkHeroLv);
}

void HeroTrainModule::onHeroUpdate() {
  if (!hero()) hideSelf();  // he was given away elsewhere
}
