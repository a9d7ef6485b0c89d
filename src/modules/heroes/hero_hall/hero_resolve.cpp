#include "modules/heroes/hero_hall/hero_resolve.h"

#include "component/widget/gear/returned_items.h"
#include "game/text_words.h"

HeroResolve::HeroResolve(const PanelPlace& place) : BasicPanel(place, "ResolvePopup") {
  setTitle(TextWords::get(290025));
  setText("sureBtn", TextWords::get(290070));
  onTap(find("sureBtn"), &HeroResolve::onSure);
  onTap(find("cancelBtn"), &HeroResolve::onCancel);
  listen(AppEvent::PROXY_HERO_POS_RESOLVE, &HeroResolve::onResolved);
}

void HeroResolve::onShow(const HeroResolvePreview& preview) {
  heroDbId_ = preview.heroDbId;
  const HeroInfo* hero = proxy<HeroProxy>().getInfoById(heroDbId_);
  if (hero) setText("infoTxt", TextWords::get(290071, HeroProxy::getHeroName(hero->heroId).name, hero->heroLv));
  ReturnedItems::on(find("list")).show(preview.gives);
}
void HeroResolve::onSure() { proxy<HeroProxy>().resolveHero(heroDbId_); }
