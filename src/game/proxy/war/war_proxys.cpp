#include "game/proxy/game_proxys.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/popular_support_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"

void GameProxys::createWar() {
  // A line for each.
  proxy<ArenaProxy>();
  proxy<BattleProxy>();
  proxy<DungeonProxy>();
  proxy<PopularSupportProxy>();
  proxy<TeamDetailProxy>();
}
