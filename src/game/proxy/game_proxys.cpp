#include "game/proxy/game_proxys.h"

#include "game/custom_head_manager.h"
#include "game/proxy/missed_gains.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/sdk_manager.h"

namespace {

// Counts by position: a handler may be the first to use another proxy, which then joins the list.
template <class... P, class... A>
void tellAll(void (BasicProxy::*what)(P...), const A&... arguments) {
  for (size_t i = 0; i < BasicProxy::all().size(); ++i) (BasicProxy::all()[i]->*what)(arguments...);
}

}  // namespace

void GameProxys::create() {
  // Each message reaches the proxies in this order: the role comes before all that look at its attributes.
  createStart();
  createPlayer();
  createCity();
  createArmy();
  createHeroes();
  createGear();
  createWorld();
  createWar();
  createSocial();
  createLegion();
  createTrade();
  createEvents();
  proxy<CustomHeadManager>();
}

void GameProxys::recvNet(const NetMessage& message) {
  constexpr int loginSnapshot = 20000, newDay = 30103;
  tellAll(&BasicProxy::syncNetRecv, message);

  if (message.cmdId == loginSnapshot) {
    tellAll(&BasicProxy::afterInitSyncData, message.data);
    proxy<RoleProxy>().announceLogin();
  }
  if (message.cmdId == newDay) {
    tellAll(&BasicProxy::resetCountSyncData);
    proxy<RoleProxy>().announceNewDay();
  }
}

bool GameProxys::mayRequestOrSay() { return std::ranges::all_of(BasicProxy::all(), &BasicProxy::mayRequestOrSay); }

void GameProxys::noteAwaited() {
  if (proxy<BattleProxy>().hasBattleToShow() || std::ranges::any_of(BasicProxy::all(), &BasicProxy::isAwaiting)) {
    rememberHeld();
  } else if (SDKManager::hasCharged()) {
    rememberHeldForPayment();
  }
}

void GameProxys::endRequests() {
  noteAwaited();
  tellAll(&BasicProxy::endRequests);
}

void GameProxys::onReconnect() { tellAll(&BasicProxy::reconnect); }
void GameProxys::update() { tellAll(&BasicProxy::everySecond); }
void GameProxys::resetAttr() { tellAll(&BasicProxy::forgetAll); }
