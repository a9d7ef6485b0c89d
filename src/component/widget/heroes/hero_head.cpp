#include "component/widget/heroes/hero_head.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "game/text_words.h"
#include "game/words.h"

void HeroHead::show(const HeroInfo& hero) {
  constexpr float gap = 12;
  Row kind = HeroProxy::getHeroConfigInfo(hero.heroId);
  // A tap on a hero would only tell of him again; one on an experience card says what it is.
  UIIcon::on(icon).updateData({GamePowerConfig::Hero, hero.heroId, hero.num},
                              {.showNum = false, .heroDbId = hero.heroDbId, .isTouchable = HeroProxy::isExpCar(hero)});

  auto [called, colour] = HeroProxy::getHeroName(hero.heroId);
  name.setText(called);
  name.setColor(colour);

  level.setText(TextWords::get(Words::level, hero.heroLv));
  NodeUtils::alignNodeL2R({&name, &level}, gap);
  ComponentUtils::renderStar(stars, hero.heroStar, kind.num("starmax"));
}
