// What a hero leaves behind when he is sent away, before the player decides on it.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroResolve final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroResolve";
  explicit HeroResolve(const PanelPlace& place);
  void setSubject(const HeroResolvePreview& preview);
  void onResolved(int64_t heroDbId) {
    if (heroDbId == heroDbId_) hide();
  }

 private:
  void onHeroUpdate();
  void onSure();
  void onCancel() { hide(); }

  int64_t heroDbId_ = 0;       // the hero whose list is shown
  int stars_ = 0, level_ = 0;  // as the player has read them; the list depends on the stars
};
