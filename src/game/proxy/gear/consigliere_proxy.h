// The advisers that the player has recruited.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct AdviserInfo {
  Id id;
  int typeId = 0;  // 0: gone
  int lv = 0, pos = 0;
  FIELDS(id, typeId, lv, pos)
};

struct RecruitCostInfo {  // of one kind of gold; 0 is free
  int onceprice = 0, fiveprice = 0;
  FIELDS(onceprice, fiveprice)
};

class ConsigliereProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<Id, AdviserInfo>& getAdvisers() const { return advisers_.all(); }
  void onNewInfoResp(const std::vector<AdviserInfo>& infos) { advisers_.update(infos); }
  bool getFreeState() const;  // one can be recruited for free

 private:
  std::vector<RecruitCostInfo> costs_;
  HeldRecords<&AdviserInfo::id, &AdviserInfo::typeId> advisers_;
};
