#include "game/proxy/heroes/pub_proxy.h"

#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

constexpr int pubFunction = 5, feastFunction = 9;

struct PubSnapshot {
  struct Actor {
    std::vector<int> tanbaoFrees;
    FIELDS(tanbaoFrees)
  };
  Actor actorInfo;
  FIELDS(actorInfo)
};

}  // namespace

PubProxy::PubProxy() { proxy<RedPointProxy>().count(RedPointType::PUB, handler(this, &PubProxy::redPoint)); }

void PubProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto free = fromSnapshot<PubSnapshot>(snapshot).actorInfo.tanbaoFrees;
  free.resize(free_.size());
  std::ranges::copy(free, free_.begin());
}

int PubProxy::redPoint() const {
  const auto& role = proxy<RoleProxy>();
  const auto& bag = proxy<ItemProxy>();
  if (!role.isFunctionUnLock(pubFunction, false)) return 0;
  int feasts = role.isFunctionUnLock(feastFunction, false) ? bag.getItemNumByType(speItem) : 0;
  return badgeNumber(int64_t(free_[0]) + free_[1] + bag.getItemNumByType(norItem) + feasts);
}
