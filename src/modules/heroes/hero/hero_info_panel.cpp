#include "modules/heroes/hero/hero_info_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/heroes/hero_facts.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"

HeroInfoPanel::HeroInfoPanel(const PanelPlace& place) : BasicPanel(place) { frame().setTitleImg("hero"); }

void HeroInfoPanel::onShow(int position) {
  const auto& heroes = proxy<HeroProxy>();
  const HeroInfo* found = heroes.getHeroInfoWithPos(position);
  if (!found) return;
  const HeroInfo& hero = *found;
  Row kind = HeroProxy::getHeroConfigInfo(hero.heroId);
  Color colour = ColorUtils::onPaper(ColorUtils::getRichColorByQuality(kind.num("color")));
  UIIcon::on(find("topPanel/heroImg"))
      .updateData({GamePowerConfig::Hero, hero.heroId, 1}, {.showNum = false, .isTouchable = false});
  Text &name = find("topPanel/nameLab"), &level = find("topPanel/lvLab");
  name.setText(std::string(kind.text("name")));
  name.setColor(colour);
  level.setText("Lv." + std::to_string(hero.heroLv));
  NodeUtils::alignNodeL2R({&name, &level}, 12);
  ComponentUtils::renderStar(find("topPanel/stars"), hero.heroStar, kind.num("starmax"));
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
