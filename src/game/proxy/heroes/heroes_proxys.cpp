#include "game/proxy/game_proxys.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/heroes/pub_proxy.h"

void GameProxys::createHeroes() {
  // A line for each proxy of the subject.
  proxy<HeroProxy>();
  proxy<PubProxy>();
}
