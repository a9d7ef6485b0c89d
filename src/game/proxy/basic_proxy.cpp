#include "game/proxy/basic_proxy.h"

#include "game/game_config.h"
#include "game/proxy/role_proxy.h"
#include "game/proxy/system_proxy.h"
#include "platform/core/log.h"

namespace {

PerRun<std::vector<BasicProxy*>> all;

// By position: a handler may be the first to use another proxy.
template <class... P, class... A>
void tellAll(void (BasicProxy::*what)(P...), const A&... arguments) {
  for (size_t i = 0; i < all->size(); ++i) ((*all)[i]->*what)(arguments...);
}

}  // namespace

void GameProxys::create() {
  proxy<SystemProxy>();
  proxy<RoleProxy>();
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

BasicProxy::BasicProxy() {
  handlers_[20000] = [this](const Message& snapshot) {
    beforeInitSyncData();
    initSyncData(snapshot);
  };
  all->push_back(this);
}
BasicProxy::~BasicProxy() { std::erase(*all, this); }

void BasicProxy::syncNetRecv(const NetMessage& message) {
  auto handler = handlers_.find(message.cmdId);
  if (handler != handlers_.end()) handler->second(message.data);
}

void BasicProxy::update() {
  for (int command : remainTimes_.update(GameConfig::run().isConnected)) {
    logger::error("=========同步请求失败10次了==自动断线====:{}============", command);
    GameConfig::run().lastHeartbeatTime -= 180;  // the heartbeat's watch then drops the link
  }
}
