#include "game/proxy/game_proxys.h"

void GameProxys::createTrade() {
  // A line for each.
}
