#include "modules/world/map/map_module.h"

#include "component/widget/world/ui_lord_city.h"
#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/global_config.h"
#include "game/modules.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "modules/world/map/bandit_panels.h"
#include "modules/world/map/map_city_war_panel.h"
#include "modules/world/map/map_emperor_war_panel.h"
#include "modules/world/map/map_info_panel.h"
#include "modules/world/map/map_panel.h"
#include "modules/world/map/map_player_info_panel.h"
#include "modules/world/map/map_rebels_panel.h"
#include "modules/world/map/map_search_panel.h"
#include "modules/world/map/mini_map_panel.h"

namespace {

constexpr int secondScene = 1000;  // ms; the imperial city's scene is entered and left after the map's

// The server tells those who look at the map what moves there.
void tellScene(bool enters) {
  auto& system = proxy<SystemProxy>();
  auto tell = enters ? &SystemProxy::enterScene : &SystemProxy::leaveScene;
  (system.*tell)(GlobalConfig::WORLD_MAP);
  TimerManager::addOnce(secondScene,
                        handler(&system, [&system, tell] { (system.*tell)(GlobalConfig::IMPERIAL_CITY); }));
}

}  // namespace

MapModule::MapModule() {
  isFullScreen = false;
  uiLayerName = ModuleLayer::UI_2_LAYER;
  popupLayer = ModuleLayer::UI_3_LAYER;
  showActionType = ModuleShowType::Animation;
  takesTouches = false;
  panels<MapPanel, MapInfoPanel>();  // what floats above it; popups are added when they are first shown
  listen(AppEvent::PROXY_WORLD_SHOW_TILE, &MapPanel::showTile);
  listen(AppEvent::PROXY_WORLD_TILES, &MapPanel::refreshTiles);
  listen(AppEvent::PROXY_WORLD_TILES, &MapRebelsPanel::onTiles);
  listen(AppEvent::PROXY_WORLD_TILES, &MapRebelsFightPanel::onTiles);
  listen(AppEvent::PROXY_WORLD_TILES, &MapPlayerInfoPanel::onTiles);
  listen(AppEvent::PROXY_WORLD_CHANGED, &MapPanel::askAnew);
  listen(AppEvent::SCENE_ENTER_EVENT, &MapModule::onLinkRenewed);
  listen(AppEvent::ITEM_BUFF_UPDATE, &MapModule::onResetModuleCallback);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE, &MapPanel::refreshTiles);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_BATTLE, &BanditPanel::onApproved);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE, &BanditCityInfoPanel::onCamps);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE, &BanditPanel::onCamps);
  listen(AppEvent::MARCH_TIME_UPDATE, &MapRebelsPanel::setMarchTime);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &MapPanel::updateMarks);
  listen(AppEvent::PROXY_SEASONS_UPDATE, &MapPanel::updateSeason);
  listen(AppEvent::PROXY_WORLD_CITY_MOVED, &MapPanel::onCityMoved);
  listen(AppEvent::PROXY_BUILDING_MOVE, &MiniMapPanel::setSelfPosition);
  listen(AppEvent::PROXY_BUILDING_MOVE, &MapPanel::onCityMoved);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &MapInfoPanel::onRoleInfoUpdateResp);
  listen(AppEvent::PROXY_GET_CHATPERSON_INFO, &MapModule::onPlayerInfo);
  listen(AppEvent::PROXY_LORDCITY_SKILL, &MapPlayerInfoPanel::onSkillInfoUpdate);
  listen(AppEvent::PROXY_WORLD_SPY_OFFER, &MapModule::onSpyOffer);
  listen(AppEvent::PROXY_WORLD_SPIED, &MapModule::onSpied);
  listen(AppEvent::PROXY_WORLD_FOUND, &MapSearchPanel::updateTileInfos);
  listen(AppEvent::PROXY_WARCITY_MINI_FLAG, &MiniMapPanel::onUpdateMyTownFlag);
  listen(AppEvent::PROXY_WARCITY_RED_POINT, &MapInfoPanel::updateMyTownRedPoint);
  listen(AppEvent::PROXY_WARCITY_TOWN_RANK, &MapModule::onTownRanks);
  listen(AppEvent::PROXY_EMPEROR_CITY_SHOW_STATE, &MapInfoPanel::showEmperorCityState);
  listen(AppEvent::PROXY_WARCITY_UPDATE, &MapModule::onTown);
  listen(AppEvent::PROXY_WARCITY_BATTLE_REPORT, &MapCityWarPanel::onOpenTownReportModule);
  listen(AppEvent::PROXY_WARCITY_TOWN_TRADE, &MapCityWarPanel::onOpenTownTradeModule);
  listen(AppEvent::PROXY_LORDCITY_INFO, &UILordCityInfo::onCityInfoUpdate);
  listen(AppEvent::PROXY_EMPEROR_CITY_MAP_CLICK, &MapModule::onEmperorCity);
  listen(AppEvent::PROXY_EMPEROR_CITY_UPDATE_WORLD, &MapModule::onEmperorCityChanged);
  listen(AppEvent::PROXY_EMPEROR_CITY_WARON_UPDATE, &MapEmperorWarPanel::onUpdataEmperorWarPanel);
}

void MapModule::onOpenModule(const ExtraMsg& extraMsg) {
  if (const WorldTile* tile = extraMsg.get(Modules::MapModule)) proxy<WorldProxy>().setLastMoveTile(*tile);
  for (std::string_view left : {Modules::RoleInfoModule.name, Modules::MainSceneModule.name,
                                Modules::LegionSceneModule.name, Modules::LegionModule.name})
    if (GameUi::current().isModuleShow(left)) GameUi::current().closeModule({std::string(left)});
  getPanel<MapPanel>().getMap().open();
  getPanel<MapInfoPanel>().show();
  AudioManager::playWorldMusic();
  enter();
  noteFirstEntry();
}

void MapModule::enter() {
  getPanel<MapPanel>().getMap().askForMarches();
  proxy<EmperorCityProxy>().askWarState();
  tellScene(true);
}
// Who is being guided stays on the map when the link breaks; the server knows nothing of that any more.
void MapModule::onLinkRenewed() {
  enter();
  getPanel<MapPanel>().askAnew();
}

// A popup that is open shows the news; else it is the answer to a tap.
void MapModule::onTown() {
  if (!call(&MapCityWarPanel::updateCityWarInfo)) actions.onTown();
}
void MapModule::onTownRanks() { GameUi::current().openModule(Modules::TownRankModule); }
void MapModule::onEmperorCity() {
  if (!call(&MapEmperorWarPanel::onUpdataEmperorWarPanel)) actions.onEmperorCity();
}

void MapModule::onEmperorCityChanged(WorldTile tile) {
  if (getPanel<MapPanel>().getMap().getTiles().find(tile)) proxy<WorldProxy>().requestTiles(tile);
}

// The server keeps it, for the guide.
void MapModule::noteFirstEntry() {
  auto& system = proxy<SystemProxy>();
  if (GameUi::current().isStartGuide() || proxy<RoleProxy>().getRoleName().empty()) return;
  if (system.getCacheProtoMsgByType<EnterWorld>(ClientCacheType::WORLD_ENTER).enter == 0)
    system.updateProtoGeneratedMessage(ClientCacheType::WORLD_ENTER, EnterWorld{1});
}

// The player may have bought a truce or broken it, perhaps in a screen above that has closed.
void MapModule::onResetModuleCallback() { proxy<WorldProxy>().updateOwnProtection(); }

void MapModule::onHideModule() {
  AudioManager::playSceneMusic();
  GameUi::current().openModule(Modules::RoleInfoModule);
  tellScene(false);
  actions.forget();
}
