#include "game/proxy/game_proxys.h"

#include "game/custom_head_manager.h"
#include "game/proxy/missed_gains.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/sdk_manager.h"

namespace {

// Goes through the list by position: a proxy may be the first to use another one, which then joins the list.
template <class... P, class... A>
void callAll(void (BasicProxy::*function)(P...), const A&... arguments) {
  for (size_t i = 0; i < BasicProxy::all().size(); ++i) (BasicProxy::all()[i]->*function)(arguments...);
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
  callAll(&BasicProxy::syncNetRecv, message);

  if (message.cmdId == NetChannel::LOGIN_SNAPSHOT) {
    callAll(&BasicProxy::afterInitSyncData, message.data);
    proxy<RoleProxy>().announceLogin();
  }
  if (message.cmdId == SystemProxy::NEW_DAY) {
    callAll(&BasicProxy::resetCountSyncData);
    proxy<RoleProxy>().announceNewDay();
  }
}

bool GameProxys::mayRequestOrSay() { return std::ranges::all_of(BasicProxy::all(), &BasicProxy::mayRequestOrSay); }

void GameProxys::prepareForLostAnswers() {
  if (proxy<BattleProxy>().hasBattleToShow() || std::ranges::any_of(BasicProxy::all(), &BasicProxy::isAwaiting)) {
    rememberHoldings();
  } else if (SDKManager::hasCharged()) {
    rememberHoldingsForPayment();
  }
}

void GameProxys::endRequests() {
  prepareForLostAnswers();
  callAll(&BasicProxy::endRequests);
}

void GameProxys::onReconnect() { callAll(&BasicProxy::reconnect); }
void GameProxys::update() { callAll(&BasicProxy::everySecond); }
void GameProxys::resetAttr() { callAll(&BasicProxy::forgetAll); }
