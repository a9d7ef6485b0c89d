#include "modules/heroes/hero_hall/hero_resolve.h"

#include "component/widget/component_utils.h"
#include "game/text_words.h"
#include "game/words.h"

HeroResolve::HeroResolve(const PanelPlace& place) : BasicPanel(place, "ResolvePopup") {
  setTitle(TextWords::get(Words::dismissHero));
  setText("sureBtn", TextWords::get(Words::dismiss));
  onGuardedTap(find("sureBtn"), &HeroResolve::onSure);
  onTap(find("cancelBtn"), &HeroResolve::onCancel);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroResolve::onHeroUpdate);
  listen(AppEvent::PROXY_HERO_POS_RESOLVE, &HeroResolve::onResolved);
}

void HeroResolve::setSubject(const HeroResolvePreview& preview) {
  heroDbId_ = preview.heroDbId;
  const HeroInfo* hero = proxy<HeroProxy>().getInfoById(heroDbId_);
  stars_ = hero ? hero->heroStar : 0;
  level_ = hero ? hero->heroLv : 0;

  // {} Lv.{} 将离去，并留下以下物品
  if (hero) setText("infoTxt", TextWords::get(290071, HeroProxy::getHeroName(hero->heroId).name, hero->heroLv));
  ComponentUtils::renderReturns(find("list"), preview.gives);
  moveFromUnderThumb(find("sureBtn"));
}

void HeroResolve::onHeroUpdate() {
  const HeroInfo* hero = proxy<HeroProxy>().getInfoById(heroDbId_);
  if (!hero || hero->heroStar != stars_ || hero->heroLv != level_) hide();
}

void HeroResolve::onSure() { proxy<HeroProxy>().resolveHero(heroDbId_); }
