#include "game/proxy/game_proxys.h"
#include "game/proxy/start/system_proxy.h"

void GameProxys::createStart() { proxy<SystemProxy>(); }
