#include "game/proxy/gear/hero_treasure_proxy.h"

namespace {

struct TreasureSnapshot {
  std::vector<TreasureInfo> treasureInfos;
  std::vector<PieceInfo> treasurePieceInfos;
  FIELDS(treasureInfos, treasurePieceInfos)
};

}  // namespace

void HeroTreasureProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  auto all = fromSnapshot<TreasureSnapshot>(snapshot);
  treasures_.update(all.treasureInfos);
  pieces_.update(all.treasurePieceInfos);
}
void HeroTreasureProxy::resetAttr() {
  BasicProxy::resetAttr();
  treasures_.clear();
  pieces_.clear();
}
