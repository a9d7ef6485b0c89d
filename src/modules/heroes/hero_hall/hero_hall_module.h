// The general's mansion: all heroes, the pieces that new ones are made of, and the formations of the army.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroHallModule : public BasicModule {
 public:
  HeroHallModule();

 private:
  void onShowResolve(const HeroResolvePreview& preview);
};
