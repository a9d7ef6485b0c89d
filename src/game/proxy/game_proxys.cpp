#include "game/proxy/game_proxys.h"

#include "game/custom_head_manager.h"
#include "game/proxy/role_proxy.h"
#include "game/proxy/system_proxy.h"

namespace {

// By position: a handler may be the first to use another proxy.
template <class... P, class... A>
void tellAll(void (BasicProxy::*what)(P...), const A&... arguments) {
  for (size_t i = 0; i < BasicProxy::all().size(); ++i) (BasicProxy::all()[i]->*what)(arguments...);
}

}  // namespace

void GameProxys::create() {
  proxy<SystemProxy>();
  proxy<RoleProxy>();
  proxy<CustomHeadManager>();
}

void GameProxys::recvNet(const NetMessage& message) {
  constexpr int loginSnapshot = 20000, newDay = 30103;
  tellAll(&BasicProxy::syncNetRecv, message);
  if (message.cmdId == loginSnapshot) tellAll(&BasicProxy::afterInitSyncData, message.data);
  if (message.cmdId == newDay) tellAll(&BasicProxy::resetCountSyncData);
}
void GameProxys::onReconnect() { tellAll(&BasicProxy::onReconnect); }
void GameProxys::update() { tellAll(&BasicProxy::update); }
void GameProxys::resetAttr() { tellAll(&BasicProxy::resetAttr); }
