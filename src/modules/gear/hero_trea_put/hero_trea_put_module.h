// Each place of the lineup has slots for treasures. One slot gets another treasure, or gives up its own. The player may
// go on to the same slot of another place.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class HeroTreaPutModule : public BasicModule {
 public:
  HeroTreaPutModule();
  const HeroTreaPutOpen& slot() const { return slot_; }
  void choosePosition(int position) { slot_.position = position; }  // goes on to this place of the lineup

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onPut();

  HeroTreaPutOpen slot_;
};
