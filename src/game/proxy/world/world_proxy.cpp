#include "game/proxy/world/world_proxy.h"

#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/global_config.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

constexpr int kReach = GlobalConfig::TileDT;  // tiles to each side that an answer covers
// Tiles are forgotten that lie farther than this from both the newest answer's centre and the map's.
constexpr int kForgetBeyond = 4 * kReach;

bool isProtected() { return proxy<ItemBuffProxy>().isProtected(); }

bool isNear(WorldTile a, WorldTile b, int tiles) {
  return std::abs(a.x - b.x) <= tiles && std::abs(a.y - b.y) <= tiles;
}

// Whether the map can show the tile: besides its type, the server has to send what stands there.
bool isShowable(const WorldTileInfo& tile) {
  switch (tile.tileType) {
    case WorldTileType::Building:
      return tile.buildingInfo.has_value();
    case WorldTileType::CityWar:
      return tile.townInfo && GlobalConfig::isOpenTownFight;
    case WorldTileType::EmperorCity:
      return tile.cityInfo.has_value();
    case WorldTileType::Rebels:
      return tile.rebelInfo.has_value();
    case WorldTileType::Empty:
    case WorldTileType::Resource:
      return true;
    case WorldTileType::BanditDungeon:
    case WorldTileType::City:
      return false;  // tile() adds these by itself
  }
  return false;  // the tile of a newer server
}

}  // namespace

WorldProxy::WorldProxy() {
  onMessage<GET_TILES>(&WorldProxy::onTiles);
  onMessage<MAP_CHANGED>([] { MsgCenter::sendNotification(AppEvent::PROXY_WORLD_CHANGED); });

  struct MoveAnswer : WorldTile {
    int rs = 0;
    FIELDS(rs, x, y)
  };
  onGranted<MOVE_CITY>([this](const MoveAnswer& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_WORLD_CITY_MOVED, WorldTile(answer));
    requestTiles(answer);
  });

  // The map labels the player's own city with his name and level.
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, [this](const RoleInfoChange&) {
                                const RoleProxy& role = proxy<RoleProxy>();
                                changeCity(role.getWorldTilePos(), [&role](WorldTileInfo::Building& city) {
                                  if (city.playerId != role.getPlayerId()) return;
                                  city.name = role.getRoleName();
                                  city.level = role.getRoleAttrInt(PlayerPowerDefine::POWER_level);
                                });
                              }));
}

void WorldProxy::resetAttr() {
  tiles_.clear();
  lastMoveTile_.reset();
}

// A truce begins and ends with an item, an attack, a level or the time.
void WorldProxy::update() {
  changeCity(proxy<RoleProxy>().getWorldTilePos(), [](WorldTileInfo::Building& city) { city.protect = isProtected(); });
}

WorldTileInfo WorldProxy::tile(WorldTile at) const {
  const auto [x, y] = at;
  WorldTileInfo tile{.x = x, .y = y};
  if (!WorldLayout::isInside(x, y)) return tile;
  if (int lordCity = WorldLayout::getLordCityId(x, y)) {
    tile.tileType = WorldTileType::City;
    tile.cityId = lordCity;
    return tile;
  }

  WorldLayout::Res res = WorldLayout::isLockPos(x, y) ? WorldLayout::Res{} : WorldLayout::getTileByPos(x, y);
  if (const WorldTileInfo* known = lookUp(tiles_, at)) {
    tile = *known;
    tile.isPlayerRes = tile.tileType == WorldTileType::Resource;
    if (tile.isPlayerRes && !res) tile.tileType = WorldTileType::Empty;  // the point isn't in the client's tables
  } else if (res) {
    tile.tileType = WorldTileType::Resource;
  }
  tile.resInfo = res;

  if (const BanditDungeonInfo* bandits = proxy<BanditDungeonProxy>().getBanditDungeon(x, y)) {
    tile.tileType = WorldTileType::BanditDungeon;
    tile.banditInfo = *bandits;
  }
  return tile;
}

Id WorldProxy::ownerOf(WorldTile at) const {
  const auto city = tile(at).buildingInfo;
  return city ? city->playerId : Id{};
}

void WorldProxy::showTile(WorldTile tile) {
  lastMoveTile_ = tile;
  MsgCenter::sendNotification(AppEvent::PROXY_WORLD_SHOW_TILE, tile);
}

void WorldProxy::onTiles(const WorldAreaAnswer& answer) {
  if (answer.rs != 0) return;
  WorldTile centre{answer.x, answer.y};
  WorldTile mapCentre = lastMoveTile_.value_or(centre);

  std::erase_if(tiles_, [&](const auto& tile) {
    const bool isFar = !isNear(tile.first, centre, kForgetBeyond) && !isNear(tile.first, mapCentre, kForgetBeyond);
    return isNear(tile.first, centre, kReach) || isFar;
  });

  for (const WorldTileInfo& tile : answer.worldTileInfos) {
    const WorldTile at = tile.place();
    if (!isNear(at, centre, kReach)) continue;
    if (!isShowable(tile)) {
      logger::error("地图格({},{})缺少数据：类型{}", at.x, at.y, int(tile.tileType));
      continue;
    }

    if (tile.buildingInfo) forgetCity(tile.buildingInfo->playerId);
    if (tile.townInfo) pushRemainTime(stateKey(at), tile.townInfo->nextStateTime);
    if (tile.cityInfo) pushRemainTime(stateKey(at), tile.cityInfo->nextStateTime);
    tiles_[at] = tile;
    if (tile.cityInfo && tile.cityInfo->integralSpeed != 0) tiles_[at].cityInfo->updatedAt = Clock::now();
    if (at == proxy<RoleProxy>().getWorldTilePos() && tile.buildingInfo)
      tiles_[at].buildingInfo->protect = isProtected();
  }

  MsgCenter::sendNotification(AppEvent::PROXY_WORLD_TILES, centre);
}

// Forgets where a player's city stood before: it has moved, and nobody has two.
void WorldProxy::forgetCity(Id playerId) {
  std::erase_if(tiles_, [playerId](const auto& tile) {
    return tile.second.buildingInfo && tile.second.buildingInfo->playerId == playerId;
  });
}

void WorldProxy::changeCity(WorldTile at, const std::function<void(WorldTileInfo::Building&)>& change) {
  WorldTileInfo* tile = lookUp(tiles_, at);
  if (!tile || !tile->buildingInfo) return;

  WorldTileInfo::Building before = *tile->buildingInfo;
  change(*tile->buildingInfo);
  if (before != *tile->buildingInfo) MsgCenter::sendNotification(AppEvent::PROXY_WORLD_TILES, at);
}

void WorldProxy::updateCity(WorldTile at, int degree, int degreemax, int buildIcon) {
  changeCity(at, [&](WorldTileInfo::Building& city) {
    city.degree = degree;
    city.degreemax = degreemax;
    if (buildIcon > 0) city.buildIcon = buildIcon;
  });
}

bool WorldProxy::moveCity(WorldTile to) { return request<MOVE_CITY>(to); }

Row WorldProxy::getLoyaltyConfigInfo(int loyalty) {
  return ConfigDataManager::findInRange(ConfigData::WorldHeavyResConfig, "loyaltyNeed", loyalty);
}

int WorldProxy::getColorByLoyalty(int loyalty) {
  Row row = loyalty == 0 ? Row() : getLoyaltyConfigInfo(loyalty);
  return row ? row.num("type") : 1;
}

Color WorldProxy::getColorValueByLoyalty(int loyalty) {
  return ColorUtils::getColorByQuality(getColorByLoyalty(loyalty));
}

double WorldProxy::getPlusValueByLoyalty(int loyalty) {
  return loyalty == 0 ? 1 : (getLoyaltyConfigInfo(loyalty).num("collectAdd") + 100) / 100.0;
}

double WorldProxy::getVipSpeedUpCollectRes() {
  return VipProxy::getGatheringBonus(proxy<VipProxy>().getKnownLevel()) / 100.0;
}

int WorldProxy::getSubBattleType(int resLevel) {
  return ConfigDataManager::findInRange(ConfigData::FightBranchConfig, "levelInterval", resLevel).num("subType");
}
