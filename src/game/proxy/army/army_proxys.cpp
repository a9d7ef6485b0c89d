#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/game_proxys.h"

void GameProxys::createArmy() { proxy<SoldierProxy>(); }
