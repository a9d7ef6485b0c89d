// A slot of the lineup gets another treasure, or gives up its own. The player may go on to another place.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class HeroTreaPutModule : public BasicModule {
 public:
  HeroTreaPutModule();
  const HeroTreaPutOpen& slot() const { return slot_; }
  void choose(int position) { slot_.position = position; }
  void put(int64_t id, int position);  // an id of 0 takes the treasure off. The answer closes the screen

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onPut(int64_t id);

  HeroTreaPutOpen slot_;
  int64_t asked_ = 0;  // the treasure that was asked for since the screen was opened
};
