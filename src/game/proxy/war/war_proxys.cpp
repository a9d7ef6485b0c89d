#include "game/proxy/game_proxys.h"
#include "game/proxy/war/arena_proxy.h"

void GameProxys::createWar() {
  // A line for each.
  proxy<ArenaProxy>();
}
