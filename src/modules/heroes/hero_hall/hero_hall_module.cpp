#include "modules/heroes/hero_hall/hero_hall_module.h"

#include "game/proxy/player/role_proxy.h"
#include "modules/heroes/hero_hall/formation_popups.h"
#include "modules/heroes/hero_hall/hero_hall_formation_panel.h"
#include "modules/heroes/hero_hall/hero_hall_panel.h"
#include "modules/heroes/hero_hall/hero_patch_panel.h"
#include "modules/heroes/hero_hall/hero_resolve.h"

HeroHallModule::HeroHallModule() {
  moduleLevel = ModuleLevel::FREE_LEVEL;
  uiLayerName = ModuleLayer::UI_3_LAYER;
  showActionType = ModuleShowType::LEFT;
  panels<HeroHallPanel, HeroHallTrainPanel, HeroPatchPanel, HeroHallFormationPanel, HeroFormationLvUpPanel,
         HeroFormationCheckPanel, HeroResolve>();
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &HeroFormationLvUpPanel::onItemUpdate);
  listen(AppEvent::PROXY_HEROZF_UPDATE_VIEW, &HeroHallFormationPanel::onZfLvUpdateSuccess);
  listen(AppEvent::PROXY_HEROZF_UPDATE_VIEW, &HeroFormationLvUpPanel::onUpdateView);
  listen(AppEvent::PROXY_HERO_SHOW_RESOLVE, &HeroHallModule::onShowResolve);
  listen(AppEvent::PROXY_HERO_POS_RESOLVE, &HeroResolve::onResolved);
  listen(AppEvent::PROXY_HEROPIECE_UPDATE_INFO, &HeroPatchPanel::onUpdateView);
}

void HeroHallModule::onShowResolve(const HeroResolvePreview& preview) { show<HeroResolve>(preview); }
