// The player's role.
#pragma once
#include "game/proxy/basic_proxy.h"

struct ActorInfo {
  Id playerId;
  std::string name;
  Id legionId;
  FIELDS(playerId, name, legionId)
};
struct RoleSnapshot {
  ActorInfo actorInfo;
  FIELDS(actorInfo)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_GET_ROLE_INFO{"proxy_get_role_info"};  // the login snapshot has been read
}

class RoleProxy : public BasicProxy {
 public:
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;
  bool isInitInfo() const { return isInitInfo_; }
  bool hasLegion() const { return actorInfo_.legionId != Id{}; }
  const ActorInfo& getActorInfo() const { return actorInfo_; }

 private:
  ActorInfo actorInfo_;
  bool isInitInfo_ = false;
};
