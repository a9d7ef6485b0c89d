#include "component/widget/heroes/ui_hero_info_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/hero_head.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

UIHeroInfoPanel::UIHeroInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle("武将信息");
  resolveBtn_.setText(TextWords::get(Words::dismiss));
  onTap(shareBtn_, &UIHeroInfoPanel::onShare);
  onTap(resolveBtn_, &UIHeroInfoPanel::onResolve);
  listen(AppEvent::PROXY_HERO_POS_RESOLVE, &UIHeroInfoPanel::onResolved);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &UIHeroInfoPanel::onUpdate);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &UIHeroInfoPanel::draw);  // a hero's values depend on the player's own
}

void UIHeroInfoPanel::setSubject(const HeroInfoOpen& open) {
  subject_ = open;
  const HeroInfo* own = proxy<HeroProxy>().getInfoById(open.hero.heroDbId);
  isOwn_ = own && own->heroId == open.hero.heroId;  // not one that somebody else has shared
  draw();
}

// The popup follows the player's own hero until he is gone.
void UIHeroInfoPanel::onUpdate() {
  if (!isOwn_) return;
  const HeroInfo* now = proxy<HeroProxy>().getInfoById(subject_.hero.heroDbId);
  if (!now) return hide();
  subject_.hero = *now;
  draw();
}

void UIHeroInfoPanel::draw() {
  const HeroInfo& hero = subject_.hero;
  Row kind = HeroProxy::getHeroConfigInfo(hero.heroId);
  HeroHead{getPanelRoot()}.show(hero);
  find("stars")->setVisible(!subject_.isKind);
  find("own")->setVisible(!subject_.isKind);

  setText("own/commandTxt", std::to_string(HeroProxy::getHeroCommandNumWithData(hero)));
  setText("own/firstTxt", std::to_string(HeroProxy::getFirstnumFromData(hero)));
  for (const char* trait : {"lead", "brave", "sta"})
    setText("base/" + std::string(trait) + "Txt", std::to_string(kind.num(trait)));

  HeroFacts::showAttributes(attributes_, HeroProxy::getHeroAllAttr(hero));
  setText("talentTxt", HeroFacts::talent(hero.heroId));

  shareBtn_.setVisible(subject_.canShare);
  resolveBtn_.setVisible(subject_.canResolve);

  constexpr float withButtons = 690, withoutButtons = 610;
  getPanelRoot().setSize(getPanelRoot().width(),
                         subject_.canShare || subject_.canResolve ? withButtons : withoutButtons);
  float middle = getPanelRoot().width() / 2;
  float aside = subject_.canShare && subject_.canResolve ? 140 : 0;
  shareBtn_.setX(middle - aside);
  resolveBtn_.setX(middle + aside);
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
  UISharePanel::show(shareBtn_, {.type = ChatShareType::HERO_TYPE, .id = Id{uint64_t(subject_.hero.heroDbId)}});
}

void UIHeroInfoPanel::onResolve() { proxy<HeroProxy>().previewResolve(subject_.hero.heroDbId); }
