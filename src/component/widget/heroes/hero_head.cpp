#include "component/widget/heroes/hero_head.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "game/text_words.h"
#include "game/words.h"

void HeroHead::show(const HeroInfo& hero) {
  constexpr float gap = 12;
  Row kind = HeroProxy::getHeroConfigInfo(hero.heroId);
  // A tap on a hero's icon would only show the same once more. A tap on an experience card says what the card is for.
  UIIcon::on(icon).updateData({GamePowerConfig::Hero, hero.heroId, hero.num},
                              {.showNum = false, .heroDbId = hero.heroDbId, .isTouchable = HeroProxy::isExpCar(hero)});

  auto [heroName, colour] = HeroProxy::getHeroName(hero.heroId);
  name.setText(heroName);
  name.setColor(colour);

  level.setText(TextWords::get(Words::level, hero.heroLv));
  NodeUtils::alignNodeL2R({&name, &level}, gap);
  ComponentUtils::renderStar(stars, hero.heroStar, kind.num("starmax"));
}
