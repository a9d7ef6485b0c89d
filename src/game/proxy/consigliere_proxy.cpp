#include "game/proxy/consigliere_proxy.h"

namespace {

struct AdviserSnapshot {
  std::vector<AdviserInfo> adviserinfos;
  FIELDS(adviserinfos)
};

}  // namespace

void ConsigliereProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  advisers_.update(fromSnapshot<AdviserSnapshot>(snapshot).adviserinfos);
}
void ConsigliereProxy::resetAttr() {
  BasicProxy::resetAttr();
  advisers_.clear();
}
