// One hero is trained: levels, stars and war arts. All three tabs show the same hero.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroTrainModule : public BasicModule {
 public:
  HeroTrainModule();
  bool mayOpenOrSay(const ExtraMsg& extraMsg) override;
  bool hasSubject() const override { return hero(); }
  const HeroInfo* hero() const { return proxy<HeroProxy>().getInfoById(heroDbId_); }
  bool isLineup() const { return isLineup_; }  // the player leafs through the lineup only
  void setHero(int64_t heroDbId);

 private:
  void chooseHero();
  void onHeroUpdate();

  int64_t heroDbId_ = 0;
  bool isLineup_ = false;
};
