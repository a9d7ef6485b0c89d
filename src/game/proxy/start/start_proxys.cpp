#include "game/proxy/game_proxys.h"
#include "game/proxy/start/system_proxy.h"

void GameProxys::createStart() {
  // A line for each.
  proxy<SystemProxy>();
}
