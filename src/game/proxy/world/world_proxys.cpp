#include "game/proxy/game_proxys.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"
#include "game/proxy/world/map_military_proxy.h"
#include "game/proxy/world/rebels_proxy.h"
#include "game/proxy/world/road_proxy.h"
#include "game/proxy/world/scout_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/proxy/world/world_proxy.h"

void GameProxys::createWorld() {
  // A line for each proxy of the subject.
  proxy<BanditDungeonProxy>();
  proxy<MapMilitaryProxy>();
  proxy<RebelsProxy>();
  proxy<RoadProxy>();
  proxy<ScoutProxy>();
  proxy<SeasonsProxy>();
  proxy<WorldProxy>();
}
