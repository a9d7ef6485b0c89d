#include "modules/world/map/map_module.h"

#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/global_config.h"
#include "game/modules/city.h"
#include "game/modules/legion.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/missed_gains.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/unlocked.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "modules/world/map/map_city_war_panel.h"
#include "modules/world/map/map_emperor_war_panel.h"
#include "modules/world/map/map_info_panel.h"
#include "modules/world/map/map_panel.h"
#include "modules/world/map/map_season.h"

namespace {

constexpr int kScenePause = 1000;  // ms between the two messages

// Tells the server whether the player looks at the map, since it sends what moves there only to those who do. `change`
// is enterScene or leaveScene. The imperial cities are a scene of their own, which follows a second later.
void changeScenes(void (SystemProxy::*change)(int scene)) {
  auto& system = proxy<SystemProxy>();
  (system.*change)(GlobalConfig::WORLD_MAP);
  TimerManager::addOnce(kScenePause,
                        handler(&system, [&system, change] { (system.*change)(GlobalConfig::IMPERIAL_CITY); }));
}

}  // namespace

MapModule::MapModule() {
  isFullScreen = false;  // the toolbar stays in sight
  uiLayerName = ModuleLayer::UI_2_LAYER;
  popupLayer = ModuleLayer::UI_3_LAYER;
  showActionType = ModuleShowType::Animation;
  blocksTouches_ = false;               // the map hears only touches that nothing else takes
  addPanels<MapPanel, MapInfoPanel>();  // the map and what floats above it; popups are added when they are first shown

  listen(AppEvent::SCENE_ENTER_EVENT, &MapModule::onLinkRenewed);
  listen(AppEvent::PROXY_GET_CHATPERSON_INFO, &MapModule::onPlayerInfo);
  listen(AppEvent::PROXY_WORLD_SPY_OFFER, &MapModule::onSpyOffer);
  listen(AppEvent::PROXY_WORLD_SPIED, &MapModule::onSpied);
  listen(AppEvent::PROXY_WARCITY_TOWN_RANK, &MapModule::onTownRanks);
  listen(AppEvent::PROXY_WARCITY_UPDATE, &MapModule::onTownChanged);
  listen(AppEvent::PROXY_EMPEROR_CITY_MAP_CLICK, &MapModule::onEmperorCityReceived);
  listen(AppEvent::PROXY_EMPEROR_CITY_UPDATE_WORLD, &MapModule::onEmperorCityChanged);
}

void MapModule::readGround(const ExtraMsg&) { WorldMapFloor::loadBackground(MapSeason::background()); }

void MapModule::onOpenModule(const ExtraMsg& extraMsg) {
  if (const WorldTile* tile = extraMsg.get(Modules::MapModule)) proxy<WorldProxy>().setLastMoveTile(*tile);
  for (std::string_view screen : {Modules::RoleInfoModule.name, Modules::MainSceneModule.name,
                                  Modules::LegionSceneModule.name, Modules::LegionModule.name})
    if (GameUi::current().isModuleShow(screen)) GameUi::current().closeModule({std::string(screen)});

  getPanel<MapPanel>().getMap().open();
  getPanel<MapInfoPanel>().show();
  AudioManager::playWorldMusic();
  enterScenes();
  noteFirstEntry();
}

void MapModule::enterScenes() {
  proxy<RoadProxy>().requestMarches();
  proxy<EmperorCityProxy>().askWarState();
  changeScenes(&SystemProxy::enterScene);
}

// A player who is being guided stays on the map when the link breaks. The server has forgotten that, so he enters anew.
// All others are back in the city, which shows them what they have missed.
void MapModule::onLinkRenewed() {
  enterScenes();
  getPanel<MapPanel>().askTilesAnew();
  announceMissedFunctions();
  showMissedGains();
}

// If the popup of a town is open, it shows what has changed. If not, this is the answer to a tap on the town.
void MapModule::onTownChanged() {
  if (!callIfShown(&MapCityWarPanel::updateCityWarInfo)) actions.onTownAnswer();
}

void MapModule::onTownRanks() {
  if (TileActions::isInFront()) GameUi::current().openModule(Modules::TownRankModule);
}

void MapModule::onEmperorCityReceived() {
  if (!callIfShown(&MapEmperorWarPanel::onUpdataEmperorWarPanel)) actions.onEmperorCityAnswer();
}

void MapModule::onEmperorCityChanged(WorldTile tile) {
  if (getPanel<MapPanel>().getMap().getTiles().find(tile)) proxy<WorldProxy>().requestTiles(tile);
}

// The server remembers whether the player has been on the map without being led there.
void MapModule::noteFirstEntry() {
  auto& system = proxy<SystemProxy>();
  const bool isNew = proxy<RoleProxy>().getRoleName().empty();  // the guide asks for his name later
  if (GameUi::current().isStartGuide() || isNew) return;
  if (system.getCacheProtoMsgByType<EnterWorld>(ClientCacheType::WORLD_ENTER).enter == 0)
    system.updateProtoGeneratedMessage(ClientCacheType::WORLD_ENTER, EnterWorld{1});
}

void MapModule::onHideModule() {
  AudioManager::playSceneMusic();
  GameUi::current().openModule(Modules::RoleInfoModule);
  changeScenes(&SystemProxy::leaveScene);
  actions.forgetRequests();
}
