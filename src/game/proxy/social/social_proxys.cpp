#include "game/proxy/game_proxys.h"
#include "game/proxy/social/mail_proxy.h"

void GameProxys::createSocial() {
  // A line for each.
  proxy<MailProxy>();
}
