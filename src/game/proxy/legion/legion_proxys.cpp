#include "game/proxy/game_proxys.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/legion/legion_proxy.h"

void GameProxys::createLegion() {
  // A line for each.
  proxy<LegionHelpProxy>();
  proxy<LegionProxy>();
}
