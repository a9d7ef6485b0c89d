#include "modules/heroes/hero/hero_info_panel.h"

#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/hero_head.h"
#include "framework/color_utils.h"

HeroInfoPanel::HeroInfoPanel(const PanelPlace& place) : BasicPanel(place) { setTitleImg("hero"); }

void HeroInfoPanel::onShow(int position) {
  const auto& heroes = proxy<HeroProxy>();
  const HeroInfo* found = heroes.getHeroInfoWithPos(position);
  if (!found) return;
  const HeroInfo& hero = *found;
  Row kind = HeroProxy::getHeroConfigInfo(hero.heroId);
  Color colour = ColorUtils::onPaper(ColorUtils::getColorByQuality(kind.num("color")));
  HeroHead{find("topPanel")}.show(hero);
  for (const char* trait : {"lead", "brave", "sta"}) {
    Text& value = find("topPanel/base/" + std::string(trait) + "Txt");
    value.setText(std::to_string(kind.num(trait)));
    value.setColor(colour);
  }
  HeroFacts::showAttributes(attributes, hero);
  setText("topPanel/fightLab", std::to_string(int64_t(heroes.getHeroFight(position))));
  setText("topPanel/blLab", "+" + std::to_string(HeroProxy::getHeroCommandNumWithData(hero)));
  setText("topPanel/labXianShouNum", "+" + std::to_string(heroes.getFirstnum(position)));
  setText("topPanel/talentLab", HeroFacts::talent(hero.heroId));
  rows(artList, WarArt::of(hero), &WarArtRow::show);
}
