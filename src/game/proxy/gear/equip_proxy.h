// The generals, and the equipment that they wear.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct EquipInfo {
  int64_t id = 0;
  int typeid_ = 0;  // 0: gone
  FIELDS(id, typeid_)
};

class EquipProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  bool isHasEquip(int64_t id) const { return equips_.find(id); }
  void updateAllEquips(const std::vector<EquipInfo>& infos) { equips_.update(infos); }

 private:
  HeldRecords<&EquipInfo::id, &EquipInfo::typeid_> equips_;
};
