#include "game/proxy/army/march_proxy.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/game_proxys.h"

void GameProxys::createArmy() {
  // A line for each proxy of the subject.
  proxy<SoldierProxy>();
  proxy<TroopPowerProxy>();
  proxy<TeamProxy>();
  proxy<MarchProxy>();
}
