#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/game_proxys.h"

void GameProxys::createArmy() {
  // A line for each.
  proxy<SoldierProxy>();
}
