// A treasure that is worn is improved: its slot rises, its other attributes are purified. Both tabs show the same one.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class HeroTreaTrainModule : public BasicModule {
 public:
  HeroTreaTrainModule();
  bool mayOpenOrSay(const ExtraMsg& extraMsg) override;
  const TreasureInfo* getTreasure() const;  // null when it isn't worn any more

 private:
  bool hasSubject() const override { return getTreasure(); }
  void treasureInfoChange();
  void updateTabs();

  int64_t treasureId_ = 0;
};
