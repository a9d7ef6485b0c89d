#include "modules/heroes/hero_get/hero_preview_panel.h"

#include "component/widget/ui_icon.h"
#include "game/text_words.h"
#include "game/words.h"

HeroPreviewPanel::HeroPreviewPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::dismissHero));
  setText("rewardBtn", TextWords::get(Words::dismiss));
  onGuardedTap(find("rewardBtn"), &HeroPreviewPanel::onResolve);
  listen(AppEvent::PROXY_HERO_POS_RESOLVE, &HeroPreviewPanel::onResolved);
}

void HeroPreviewPanel::setSubject(const HeroResolvePreview& preview) {
  constexpr int places = 4;
  heroDbId_ = preview.heroDbId;
  // {} Lv.{} 将离去，并留下以下物品
  if (const HeroInfo* hero = proxy<HeroProxy>().getInfoById(heroDbId_))
    setText("infoTxt", TextWords::get(290071, HeroProxy::getHeroName(hero->heroId).name, hero->heroLv));

  const int count = std::min(places, int(preview.gives.size()));
  for (int i = 1; i <= places; ++i) {
    Node& icon = icons_.find("iconImg" + std::to_string(i));
    icon.setVisible(i <= count);
    if (i > count) continue;
    icon.setPosition(icons_.width() * float(i) / float(count + 1), icon.y());
    UIIcon::on(icon).updateData(preview.gives[size_t(i) - 1], {.showName = true});
  }
}

void HeroPreviewPanel::onResolve() { proxy<HeroProxy>().resolveHero(heroDbId_); }

void HeroPreviewPanel::onResolved(int64_t heroDbId) {
  if (heroDbId == heroDbId_) hide();
}
