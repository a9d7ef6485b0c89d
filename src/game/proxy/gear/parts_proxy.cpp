#include "game/proxy/gear/parts_proxy.h"

namespace {

struct PartsSnapshot {
  std::vector<OrdnanceInfo> odInfos;
  std::vector<PieceInfo> odpInfos;
  FIELDS(odInfos, odpInfos)
};

}  // namespace

void PartsProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  auto all = fromSnapshot<PartsSnapshot>(snapshot);
  parts_.update(all.odInfos);
  pieces_.update(all.odpInfos);
}
void PartsProxy::resetAttr() {
  BasicProxy::resetAttr();
  parts_.clear();
  pieces_.clear();
}
