// Shows heroes who have just joined, one after the other. It is an effect of the effect queue, which goes on when the
// module closes, whatever closes it.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroGetPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroGetPanel";
  explicit HeroGetPanel(const PanelPlace& place);
  void showFirstHero();  // unless one is being shown already
  void removeHero();

 private:
  void updateHero();        // goes on to the next one; after the last one the module closes
  void showCard();          // called by an effect that is removed with its hero, so curHero_ is set
  void updateSureButton();  // shows it once the card is there and the player may go on
  void onSure();

  std::optional<HeroInfo> curHero_;
  bool isTooEarly_ = false;  // the player can't go on yet: he is to look at each hero for a moment
  Node& lightsBelow_ = find("getImg/below");
  Node& card_ = find("getImg/card");
  Node& lightsAbove_ = find("getImg/above");
  Node& labTip1_ = find("labTip1");
  Node& btnSure_ = find("btnSure");
};

class HeroGetModule : public BasicModule {
 public:
  HeroGetModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onShowResolve(const HeroResolvePreview& preview);
  EffectTurn effectTurn_;
};
