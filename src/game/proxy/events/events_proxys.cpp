#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/forging_proxy.h"
#include "game/proxy/game_proxys.h"

void GameProxys::createEvents() {
  // A line for each.
  proxy<ActivityProxy>();
  proxy<ForgingProxy>();
}
