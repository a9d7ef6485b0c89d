// The treasures that heroes wear, and the fragments that treasures are made of.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct TreasureInfo {
  int64_t id = 0;
  int typeid_ = 0;  // -1: gone
  int postId = 0;
  FIELDS(id, typeid_, postId)
};

class HeroTreasureProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  bool isHasTreasure(int64_t id) const { return treasures_.find(id); }
  void updateTreasureInfo(const std::vector<TreasureInfo>& infos) { treasures_.update(infos); }
  // What the treasures of a place of the lineup add to the post of a team there. Nothing yet.
  double getPosTreasureFight(int /*position*/, Id /*adviser*/ = {}) const { return 0; }
  int getPosTreasureFirstNum(int /*position*/) const { return 0; }
  int getPieceNumByID(int typeId) const { return pieces_.of(typeId); }
  void updateTreasurePieceInfo(const std::vector<PieceInfo>& infos) { pieces_.update(infos); }

 private:
  HeldRecords<&TreasureInfo::id, &TreasureInfo::typeid_> treasures_;
  HeldCounts pieces_;
};
