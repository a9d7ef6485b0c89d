// The ordnance parts that the army is equipped with, and the pieces that parts are made of.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct OrdnanceInfo {
  int64_t id = 0;
  int typeid_ = 0;  // 0 or below: gone
  FIELDS(id, typeid_)
};

class PartsProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  bool isHasOrdnance(int64_t id) const { return parts_.find(id); }
  void updateOrdnanceInfos(const std::vector<OrdnanceInfo>& infos) { parts_.update(infos); }
  // What the worn parts add to the attributes of an arm's soldiers, by SoldierDefine. Nothing yet.
  std::map<int, double> getSoldierTypePowerMap(int /*arm*/) const { return {}; }
  int getPieceNumByID(int typeId) const { return pieces_.of(typeId); }
  void updatePieceInfos(const std::vector<PieceInfo>& infos) { pieces_.update(infos); }

 private:
  HeldRecords<&OrdnanceInfo::id, &OrdnanceInfo::typeid_> parts_;
  HeldCounts pieces_;
};
