#include "component/widget/heroes/ui_hero_info_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/hero_head.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_icon.h"
#include "game/text_words.h"

UIHeroInfoPanel::UIHeroInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle("武将信息");
  resolveBtn.setText(TextWords::get(290070));
  onTap(shareBtn, &UIHeroInfoPanel::onShare);
  onTap(resolveBtn, &UIHeroInfoPanel::onResolve);
  listen(AppEvent::PROXY_HERO_POS_RESOLVE, &UIHeroInfoPanel::onResolved);
}

void UIHeroInfoPanel::onShow(const HeroInfoOpen& open) {
  hero_ = open.hero;
  Row kind = HeroProxy::getHeroConfigInfo(hero_.heroId);
  bool isSomebodys = hero_.heroDbId != 0;
  HeroHead{getPanelRoot()}.show(hero_);
  find("stars")->setVisible(isSomebodys);
  find("own")->setVisible(isSomebodys);
  setText("own/commandTxt", std::to_string(HeroProxy::getHeroCommandNumWithData(hero_)));
  setText("own/firstTxt", std::to_string(HeroProxy::getFirstnumFromData(hero_)));
  for (const char* trait : {"lead", "brave", "sta"})
    setText("base/" + std::string(trait) + "Txt", std::to_string(kind.num(trait)));

  HeroFacts::showAttributes(attributes, hero_);
  setText("talentTxt", HeroFacts::talent(hero_.heroId));

  shareBtn.setVisible(open.canShare);
  resolveBtn.setVisible(open.canResolve);
  constexpr float withButtons = 690, without = 610;
  getPanelRoot().setSize(getPanelRoot().width(), open.canShare || open.canResolve ? withButtons : without);
  float middle = getPanelRoot().width() / 2, aside = open.canShare && open.canResolve ? 140 : 0;
  shareBtn.setX(middle - aside);
  resolveBtn.setX(middle + aside);
}

bool UIHeroInfoPanel::showOf(const UIIcon& icon) {
  BasicModule* module = BasicModule::of(icon.root());
  int heroId = icon.item().typeid_;
  if (!module || HeroProxy::isExpCar({.heroId = heroId})) return false;
  const HeroInfo* own = proxy<HeroProxy>().getInfoById(icon.options().heroDbId);
  module->show<UIHeroInfoPanel>(own ? HeroInfoOpen{*own, icon.options().isShareable} : HeroInfoOpen::ofKind(heroId));
  return true;
}

void UIHeroInfoPanel::onShare() {
  Id id{uint64_t(hero_.heroDbId != 0 ? hero_.heroDbId : hero_.heroId)};
  UISharePanel::show(shareBtn, {.type = ChatShareType::HERO_TYPE, .id = id});
}
void UIHeroInfoPanel::onResolve() { proxy<HeroProxy>().previewResolve(hero_.heroDbId); }
