#include "modules/world/map/tile_actions.h"

#include "component/screen/basic_module.h"
#include "component/widget/ui_command.h"
#include "component/widget/ui_lord_city.h"
#include "framework/config_data_manager.h"
#include "game/modules.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/proxy/world/scout_proxy.h"
#include "game/text_words.h"
#include "modules/world/map/bandit_panels.h"
#include "modules/world/map/map_city_war_panel.h"
#include "modules/world/map/map_emperor_war_panel.h"
#include "modules/world/map/map_goal_info_panel.h"
#include "modules/world/map/map_player_info_panel.h"
#include "modules/world/map/map_rebels_panel.h"

namespace {

constexpr int relocation = 3311;   // the item that moves the city to a place of the player's choice
constexpr int lordCities = 57;     // the function that opens them

void say(int text) { GameUi::current().showSysMessage(TextWords::get(text)); }

bool hasEnergy() {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_crusadeEnergy) > 0) return true;
  UICommand::ask(CommandKind::CRUSADE_ENERGY);
  return false;
}
bool isHeld() {
  bool held = proxy<ItemBuffProxy>().isHaveCitySkillBuff();
  if (held) say(291010);
  return held;
}
bool isResProtected(const WorldTileInfo& tile) {
  if (tile.resProtect != 1) return false;
  say(291000);
  return true;
}

}  // namespace

void TileActions::onTile(const WorldTileInfo& tile) {
  switch (tile.tileType) {
    case WorldTileType::Building:
      if (!tile.buildingInfo) return;
      watched_ = tile;
      return proxy<ChatProxy>().watchPlayerInfoReq(tile.buildingInfo->playerId);
    case WorldTileType::Resource:
      return map_.show<MapGoalInfoPanel>(tile, MapGoalInfoPanel::Face::GOAL);
    case WorldTileType::City:
      return openLordCity(tile.cityId);
    case WorldTileType::Empty:
      return askToMove({tile.x, tile.y});
    case WorldTileType::CityWar:
      proxy<WorldProxy>().requestTiles({tile.x, tile.y});
      return proxy<CityWarProxy>().watchTown({tile.x, tile.y});
    case WorldTileType::EmperorCity:
      return openEmperorCity({tile.x, tile.y});
    case WorldTileType::Rebels:
      if (tile.rebelInfo && hasEnergy()) map_.show<MapRebelsPanel>(tile);
      return;
    case WorldTileType::BanditDungeon:
      if (tile.banditInfo) openBandits(*tile.banditInfo);
      return;
  }
}

void TileActions::onPlayerInfo(const PlayerBriefInfo& info) {
  if (!watched_ || watched_->buildingInfo->playerId != info.playerId) return;
  WorldTileInfo tile = *std::exchange(watched_, {});
  proxy<WorldProxy>().updateCity({tile.x, tile.y}, info.boom, info.boomUpLimit, info.cityIcon);
  map_.show<MapPlayerInfoPanel>(tile, info);
}

// A shielded city can be attacked and spied on all the same, with an item for it.
void TileActions::passShield(const WorldTileInfo& tile, Forced what, Action go, TeamOpen target) {
  if (!tile.buildingInfo || tile.buildingInfo->protect <= 0) return (this->*go)(target);
  Row cost = ConfigDataManager::find(ConfigData::WorldHandleCostConfig, {{"type", int(what)}});
  const auto& price = cost.cells<RewardItem>("forceCost");
  if (price.empty() || proxy<ItemProxy>().getItemNumByType(price.front().typeid_) <= 0) return say(4018);
  target.force = true;
  GameUi::current().showMessageBox(
      {.content = TextWords::get(what == Forced::ATTACK ? 4037 : 4038), .onOk = handler(this, go, target)});
}

void TileActions::attackPlayer(const WorldTileInfo& tile) {
  if (isHeld() || !tile.buildingInfo) return;
  passShield(tile, Forced::ATTACK, &TileActions::openTeam,
             {.target = TeamOpen::Target::WORLD, .tile = {tile.x, tile.y}, .otherCityStr = tile.buildingInfo->name});
}
void TileActions::attackResource(const WorldTileInfo& tile) {
  if (!hasEnergy() || isResProtected(tile) || isHeld()) return;
  Row point = ConfigDataManager::find(ConfigData::ResourcePointConfig, tile.resInfo.resPointId());
  openTeam({.target = TeamOpen::Target::WORLD,
            .tile = {tile.x, tile.y},
            .otherCityStr = std::string(point.text("name")),
            .isPlayerRes = tile.isPlayerRes,
            .legionName = tile.legionName,
            .subBattleType = WorldProxy::getSubBattleType(point.num("level"))});
}
// The team's screen asks by itself before an attack that ends the player's own protection.
void TileActions::openTeam(const TeamOpen& target) {
  if (hasEnergy()) GameUi::current().openModule(Modules::TeamModule, target);
}

void TileActions::goStation(const WorldTileInfo& tile) const {
  GameUi::current().openModule(Modules::StationModule, {tile.x, tile.y});
}

void TileActions::spy(const WorldTileInfo& tile) {
  if (!isResProtected(tile)) passShield(tile, Forced::SPY, &TileActions::sendSpy, {.tile = {tile.x, tile.y}});
}
void TileActions::sendSpy(const TeamOpen& target) { proxy<ScoutProxy>().spy(target.tile, target.force); }

void TileActions::askToMove(WorldTile tile) {
  bool hasItem = proxy<ItemProxy>().getItemNumByType(relocation) > 0;
  std::string item(ConfigDataManager::find(ConfigData::ItemConfig, relocation).text("name"));
  GameUi::current().showMessageBox(
      {.content = hasItem ? TextWords::get(310, item, tile.x, tile.y) : TextWords::get(309, tile.x, tile.y),
       .onOk = handler(this, &TileActions::moveCity, tile)});
}
void TileActions::moveCity(WorldTile tile) { proxy<WorldProxy>().moveCity(tile); }

void TileActions::openLordCity(int cityId) {
  if (!proxy<RoleProxy>().isFunctionUnLock(lordCities)) return;
  auto& cities = proxy<LordCityProxy>();
  cities.setSelectCityId(cityId);
  cities.askCities();
  cities.askCity(cityId);
  proxy<LordCityBattleProxy>().askPlayerInfo(cityId);
  map_.show<UILordCityInfo>();
}

void TileActions::openBandits(const BanditDungeonInfo& camp) {
  if (proxy<BanditDungeonProxy>().getRemainRestTime(camp.id) > 0) return say(351);
  bool isAnnounced = ConfigDataManager::find(ConfigData::PanditMonsterConfig, camp.eventId).num("showwinds") != 0;
  isAnnounced ? map_.show<BanditCityInfoPanel>(camp) : openBanditSortie(camp);
}
void TileActions::openBanditSortie(const BanditDungeonInfo& camp) { map_.show<BanditPanel>(camp); }

void TileActions::openEmperorCity(WorldTile tile) {
  if (!proxy<BattleActivityProxy>().isUnlocked(ServerAction::EMPEROR_CITY)) return say(821);
  isEmperorAsked_ = true;
  proxy<EmperorCityProxy>().askCity(EmperorCityProxy::getConfigByTile(tile).num("ID"));
}
// Its own screen asks for cities, too.
void TileActions::onEmperorCity() {
  if (std::exchange(isEmperorAsked_, false)) map_.show<MapEmperorWarPanel>();
}
void TileActions::onTown() { map_.show<MapCityWarPanel>(); }
