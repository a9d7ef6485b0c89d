// One hero, with what he is worth. Icons of heroes open it by themselves.
//
//   module().show<UIHeroInfoPanel>(HeroInfoOpen{.hero = *hero, .canShare = true});
//   module().show<UIHeroInfoPanel>(HeroInfoOpen::ofKind(heroId));             // as he is when he joins
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/fact_line.h"
#include "game/proxy/heroes/hero_proxy.h"

class UIIcon;

struct HeroInfoOpen {
  HeroInfo hero;
  bool canShare = false, canResolve = false;
  // Shows no player's hero, but how each of this kind begins.
  bool isKind = false;
  static HeroInfoOpen ofKind(int heroId) { return {.hero = {.heroId = heroId, .heroLv = 1}, .isKind = true}; }
};

class UIHeroInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UIHeroInfoPanel";
  explicit UIHeroInfoPanel(const PanelPlace& place);
  void setSubject(const HeroInfoOpen& open);
  int64_t heroDbId() { return subject_.hero.heroDbId; }
  // Opens the popup for an icon. False: the icon's tip says everything.
  static bool showOf(const UIIcon& icon);

 private:
  void onUpdate();
  void draw();
  void onShare();
  void onResolve();
  void onResolved(int64_t heroDbId) {
    if (heroDbId == subject_.hero.heroDbId) hide();
  }

  HeroInfoOpen subject_;
  bool isOwn_ = false;
  std::vector<FactLine> attributes_ = findNumbered<FactLine>("attributes/attribute", 6);
  Button& shareBtn_ = find("shareBtn");
  Button& resolveBtn_ = find("resolveBtn");
};
