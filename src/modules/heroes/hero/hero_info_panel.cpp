#include "modules/heroes/hero/hero_info_panel.h"

#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "component/widget/heroes/war_art_row.h"
#include "framework/color_utils.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

HeroInfoPanel::HeroInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("hero");
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroInfoPanel::onUpdate);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroInfoPanel::onUpdate);  // a hero's values depend on the player's own
}

void HeroInfoPanel::setSubject(int position) {
  const HeroInfo* hero = proxy<HeroProxy>().getHeroInfoWithPos(position);
  heroDbId_ = hero ? hero->heroDbId : 0;
}

// The panel follows its hero while he stands in the lineup.
void HeroInfoPanel::onUpdate() {
  const HeroInfo* hero = proxy<HeroProxy>().getInfoById(heroDbId_);
  if (hero && hero->heroPosition != 0) {
    draw(*hero);
  } else {
    hide();
  }
}

void HeroInfoPanel::draw(const HeroInfo& hero) {
  const auto& heroes = proxy<HeroProxy>();
  int position = hero.heroPosition;
  Row kind = HeroProxy::getHeroConfigInfo(hero.heroId);
  Color colour = ColorUtils::getColorByQuality(kind.num("color"));
  UIHeroCard::on(find("topPanel/card")).updateData({hero.heroId, hero.heroStar, heroes.getHeroFight(position)});
  setText("topPanel/lvTxt", TextWords::get(Words::level, hero.heroLv));

  for (const char* trait : {"lead", "brave", "sta"}) {
    Text& value = find("topPanel/base/" + std::string(trait) + "Txt");
    value.setText(std::to_string(kind.num(trait)));
    value.setColor(colour);
  }

  HeroFacts::showAttributes(attributes_, HeroProxy::getHeroAllAttr(hero));
  setText("topPanel/blLab", "+" + std::to_string(HeroProxy::getHeroCommandNumWithData(hero)));
  const int firstAttack = heroes.getFirstnum(position);
  setText("topPanel/labXianShouNum", "+" + std::to_string(firstAttack));
  setText("topPanel/talentLab", HeroFacts::talent(hero.heroId));
  fillRows(artList_, WarArt::of(hero), &WarArtRow::show);
}
