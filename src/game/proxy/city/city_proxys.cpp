#include "game/proxy/city/building_proxy.h"
#include "game/proxy/city/military_proxy.h"
#include "game/proxy/city/technology_proxy.h"
#include "game/proxy/game_proxys.h"

void GameProxys::createCity() {
  // A line for each proxy of the subject.
  proxy<BuildingProxy>();
  proxy<MilitaryProxy>();
  proxy<TechnologyProxy>();
}
