#include "game/proxy/game_proxys.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/start/timer_mirror.h"

void GameProxys::createStart() {
  // A line for each proxy of the subject.
  proxy<SystemProxy>();
  proxy<TimerMirror>();
}
