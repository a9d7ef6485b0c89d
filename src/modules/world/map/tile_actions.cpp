#include "modules/world/map/tile_actions.h"

#include "component/screen/basic_module.h"
#include "component/widget/army/map_attack.h"
#include "component/widget/item_look.h"
#include "component/widget/world/ui_lord_city.h"
#include "framework/config_data_manager.h"
#include "game/modules/social.h"
#include "game/modules/world.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/world_layout.h"
#include "modules/world/map/bandit_panels.h"
#include "modules/world/map/map_city_war_panel.h"
#include "modules/world/map/map_emperor_war_panel.h"
#include "modules/world/map/map_goal_info_panel.h"
#include "modules/world/map/map_player_info_panel.h"
#include "modules/world/map/map_rebels_panel.h"

namespace {

constexpr int kRelocation = 3311;  // the item that moves the city to a place of the player's choice

// On a slow link the map may not show the player's city there yet.
bool isOwnCityAt(WorldTile tile) { return proxy<RoleProxy>().getWorldTilePos() == tile; }

}  // namespace

void TileActions::onTile(const WorldTileInfo& tile) {
  tappedTile_.reset();
  spyPriceTile_.reset();
  switch (tile.tileType) {
    case WorldTileType::Building:
      tappedTile_ = tile;
      return proxy<ChatProxy>().watchPlayerInfoReq(tile.buildingInfo->playerId);
    case WorldTileType::Resource:
      return map_.show<MapGoalInfoPanel>(tile, MapGoalInfoPanel::Page::GOAL);
    case WorldTileType::City:
      return openLordCity(tile.cityId);
    case WorldTileType::Empty:
      return askToMove(tile.place());
    case WorldTileType::CityWar:
      tappedTile_ = tile;
      proxy<WorldProxy>().requestTiles(tile.place());
      return proxy<CityWarProxy>().watchTown(tile.place());
    case WorldTileType::EmperorCity:
      return openEmperorCity(tile);
    case WorldTileType::Rebels:
      if (MapAttack::hasEnergyOrSay()) map_.show<MapRebelsPanel>(tile);
      return;
    case WorldTileType::BanditDungeon:
      return openBandits(*tile.banditInfo);
  }
}

bool TileActions::isInFront() { return GameUi::current().getCurShowModuleName() == Modules::MapModule.name; }

// Empty if another screen covers the map: then the answer may be meant for that screen.
std::optional<WorldTileInfo> TileActions::takeTappedTile() {
  auto tile = std::exchange(tappedTile_, {});
  return isInFront() ? tile : std::nullopt;
}

void TileActions::forgetRequests() {
  tappedTile_.reset();
  spyPriceTile_.reset();
  proxy<CityWarProxy>().leaveTown();
}

void TileActions::onPlayerInfo(const PlayerBriefInfo& info) {
  if (!tappedTile_ || !tappedTile_->buildingInfo || tappedTile_->buildingInfo->playerId != info.playerId) return;
  proxy<WorldProxy>().updateCity(tappedTile_->place(), info.boom, info.boomUpLimit, info.cityIcon);
  if (auto tile = takeTappedTile()) map_.show<MapPlayerInfoPanel>(*tile, info);
}

// A shielded city can be attacked and spied on all the same, with an item for it.
void TileActions::passShield(const WorldTileInfo& tile, Forced forced, Action action) {
  TeamOpen target = MapAttack::targetAt(tile);
  if (!tile.buildingInfo || tile.buildingInfo->protect <= 0) return (this->*action)(target);
  if (!hasItemFor(forced)) return say(4018);  // 对方处于保护之中，且您没有可以破除保护的道具

  target.force = true;
  auto offer = [this, forced, action, target]() -> std::optional<Offer> {
    const auto city = proxy<WorldProxy>().tile(target.tile).buildingInfo;
    const bool isShielded = city && city->playerId == target.owner && city->protect > 0;
    if (!isInFront() || !isShielded || !hasItemFor(forced)) return {};
    return Offer{
        .key = {int(forced)},
        // 对方处于保护之中，是否消耗{}强行攻打？ / …强行侦察？
        .content = TextWords::get(forced == Forced::ATTACK ? 4037 : 4038, ItemLook::of(forceCost(forced).front()).name),
        .onYes = handler(this, action, target)};
  };

  Question::ask(handler(this, offer));
}

std::vector<RewardItem> TileActions::forceCost(Forced forced) {
  return ConfigDataManager::find(ConfigData::WorldHandleCostConfig, {{"type", int(forced)}})
      .cells<RewardItem>("forceCost");
}

bool TileActions::hasItemFor(Forced forced) {
  const auto price = forceCost(forced);
  return !price.empty() && proxy<ItemProxy>().getItemNumByType(price.front().typeid_) > 0;
}

void TileActions::attackPlayer(const WorldTileInfo& tile) {
  if (MapAttack::mayLeaveCityOrSay()) passShield(tile, Forced::ATTACK, &TileActions::attackCity);
}

void TileActions::attackResource(const WorldTileInfo& tile) {
  if (MapAttack::hasEnergyOrSay() && MapAttack::isUnprotectedOrSay(tile) && MapAttack::mayLeaveCityOrSay())
    MapAttack::chooseTeam(MapAttack::targetAt(tile));
}

void TileActions::attackCity(const TeamOpen& target) { MapAttack::attackCity(target); }  // checks the energy first

void TileActions::spy(const WorldTileInfo& tile) {
  if (MapAttack::isUnprotectedOrSay(tile)) passShield(tile, Forced::SPY, &TileActions::askSpyPrice);
}

void TileActions::askSpyPrice(const TeamOpen& target) {
  spyPriceTile_ = target.tile;
  proxy<ScoutProxy>().askSpyPrice(target.tile, target.force);
}

// The question about the price names no place, so it is asked only if the player hasn't tapped another tile since.
void TileActions::onSpyOffer(const SpyOffer& offer) {
  if (spyPriceTile_ != offer.tile) return;
  spyPriceTile_.reset();
  if (isInFront()) Question::ask(this, &TileActions::sendSpyOffer, offer);
}

std::optional<Offer> TileActions::sendSpyOffer(const SpyOffer& offer) const {
  if (!isInFront()) return {};

  std::vector<RewardItem> costs;
  if (offer.force) costs = forceCost(Forced::SPY);
  costs.push_back({GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, offer.price});

  return Offer{.key = {proxy<WorldProxy>().ownerOf(offer.tile)},
               .costs = costs,
               .content = TextWords::get(307, offer.price),  // 侦察需要花费{}银两，是否继续？
               .onYes = handler([offer] { proxy<ScoutProxy>().spy(offer); })};
}

void TileActions::onSpied(const MailOpen& report) {
  if (isInFront()) GameUi::current().openModule(Modules::MailModule, report);
}

void TileActions::askToMove(WorldTile tile) {
  if (isOwnCityAt(tile)) return;
  // 此处无法安置城池, in the words of the server's refusal
  if (WorldLayout::isLockPos(tile.x, tile.y)) return NetChannel::errorCodeHandler(WorldProxy::MOVE_CITY, -1);
  Question::ask(this, &TileActions::moveCityOffer, tile);
}

std::optional<Offer> TileActions::moveCityOffer(WorldTile tile) const {
  if (!isInFront() || proxy<WorldProxy>().tile(tile).tileType != WorldTileType::Empty) return {};
  if (isOwnCityAt(tile)) return {};

  bool hasItem = proxy<ItemProxy>().getItemNumByType(kRelocation) > 0;
  std::string item(ConfigDataManager::find(ConfigData::ItemConfig, kRelocation).text("name"));
  const RewardItem needed{GamePowerConfig::Item, kRelocation, 1};
  int64_t gold = hasItem ? 0 : ItemPrices::of(needed);

  return Offer{
      .key = {tile.x, tile.y},
      .gold = gold,
      .costs = hasItem ? std::vector{needed} : std::vector<RewardItem>(),
      // 是否使用{}将主城迁到…？ / 没有指定迁城令，将花费…元宝…
      .content = hasItem ? TextWords::get(310, item, tile.x, tile.y) : TextWords::get(309, tile.x, tile.y, gold),
      .onYes = handler([tile] { proxy<WorldProxy>().moveCity(tile); })};
}

void TileActions::openLordCity(int cityId) {
  if (!proxy<RoleProxy>().isOpenOrSay(FunctionId::LORD_CITIES)) return;

  auto& cities = proxy<LordCityProxy>();
  cities.askCities();
  cities.askCity(cityId);
  proxy<LordCityBattleProxy>().askPlayerInfo(cityId);
  map_.show<UILordCityInfo>(cityId);
}

void TileActions::openBandits(const BanditDungeonInfo& camp) {
  if (proxy<BanditDungeonProxy>().getRemainRestTime(camp.id) > 0) return say(351);  // 流寇正在休整，稍后再来
  bool hasInfo = ConfigDataManager::find(ConfigData::PanditMonsterConfig, camp.eventId).num("showwinds") != 0;
  if (hasInfo && !GameUi::current().isStartGuide()) {  // the guide goes on in the sortie at once
    map_.show<BanditCityInfoPanel>(camp);
  } else {
    map_.show<BanditPanel>(camp);
  }
}

void TileActions::openEmperorCity(const WorldTileInfo& tile) {
  if (!proxy<BattleActivityProxy>().isUnlocked(ServerAction::EMPEROR_CITY)) return say(821);  // 该建筑暂未开放
  tappedTile_ = tile;
  proxy<EmperorCityProxy>().askCity(EmperorCityProxy::getConfigByTile(tile.place()).num("ID"));
}

void TileActions::onEmperorCityAnswer() {
  const auto& city = proxy<EmperorCityProxy>().getCity();
  if (!tappedTile_ || !tappedTile_->cityInfo || tappedTile_->cityInfo->cityId != city->cityInfo.cityId) return;
  const std::optional<WorldTileInfo> tile = takeTappedTile();
  if (tile) map_.show<MapEmperorWarPanel>();
}

// While the popup of a town is open, it takes these answers itself (MapModule::onTownChanged).
void TileActions::onTownAnswer() {
  const bool isTownTapped = tappedTile_ && tappedTile_->tileType == WorldTileType::CityWar;
  const std::optional<WorldTileInfo> tile = isTownTapped ? takeTappedTile() : std::nullopt;
  if (tile) {
    map_.show<MapCityWarPanel>();
  } else {
    proxy<CityWarProxy>().leaveTown();  // the player has gone on, so nobody looks at the town
  }
}
