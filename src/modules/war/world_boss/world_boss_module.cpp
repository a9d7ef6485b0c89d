#include "modules/war/world_boss/world_boss_module.h"

#include "game/proxy/war/battle_activity_proxy.h"
#include "modules/war/world_boss/inspire_panel.h"
#include "modules/war/world_boss/world_boss_panel.h"
#include "modules/war/world_boss/world_boss_team_set_panel.h"
#include "platform/scene/pictures.h"

WorldBossModule::WorldBossModule() {
  showActionType = ModuleShowType::Animation;
  addPanels<WorldBossPanel, InspirePanel, WorldBossTeamSetPanel>();
  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &WorldBossModule::onActivities);
}

void WorldBossModule::readGround(const ExtraMsg&) { TextureCache::preload("bg/worldBoss/bg.jpg", {}); }

void WorldBossModule::onOpenModule(const ExtraMsg&) { findActivity(); }

void WorldBossModule::findActivity() {
  const ServerActivityInfo* activity = proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS);
  activityId_ = activity ? activity->activityId : 0;
  isActivityOpen_ = activity && activity->state == ServerActivityInfo::OPEN;
}

// While the player still looks at how the last fight has ended, the next boss may come.
void WorldBossModule::onActivities() {
  bool wasOpen = isActivityOpen_;
  findActivity();
  if (isActivityOpen_ && !wasOpen) callIfShown(&WorldBossPanel::watchBoss);
}

void WorldBossModule::onHideModule() { getPanel<WorldBossPanel>().hideModuleHandler(); }
