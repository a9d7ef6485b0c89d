#include "modules/heroes/hero/hero_module.h"

#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/heroes/hero/hero_info_panel.h"
#include "modules/heroes/hero/hero_panel.h"
#include "modules/heroes/hero/hero_team_panel.h"

HeroModule::HeroModule() {
  showActionType = ModuleShowType::LEFT;
  panels<HeroPanel, HeroInfoPanel, HeroTeamPanel>();
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroPanel::onRoleUpdate);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroPanel::updateView);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroTeamPanel::initPosView);
  listen(AppEvent::PROXY_HERO_POS_CHANGE, &HeroTeamPanel::initPosView);
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroPanel::updateView);
  listen(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE, &HeroPanel::updateView);
  listen(AppEvent::PROXY_HEROSZ_UPDATE_VIEW, &HeroPanel::onPlaced);
}
