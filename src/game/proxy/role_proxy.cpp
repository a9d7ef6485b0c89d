#include "game/proxy/role_proxy.h"

#include "game/game_config.h"

void RoleProxy::afterInitSyncData(const Message& snapshot) {
  actorInfo_ = fromSnapshot<RoleSnapshot>(snapshot).actorInfo;
  GameConfig::run().actorid = actorInfo_.playerId;
  GameConfig::run().actorName = actorInfo_.name;
  isInitInfo_ = true;
  MsgCenter::sendNotification(AppEvent::PROXY_GET_ROLE_INFO);
}
void RoleProxy::resetAttr() {
  BasicProxy::resetAttr();
  actorInfo_ = {};
  isInitInfo_ = false;
}
