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

class ConsigliereProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<Id, AdviserInfo>& getAdvisers() const { return advisers_.all(); }
  void onNewInfoResp(const std::vector<AdviserInfo>& infos) { advisers_.update(infos); }

 private:
  HeldRecords<&AdviserInfo::id, &AdviserInfo::typeId> advisers_;
};
