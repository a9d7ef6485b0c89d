#include "component/widget/heroes/hero_post.h"

#include "component/screen/texture_manager.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/say.h"

void HeroPost::show(int position) {
  const auto& heroes = proxy<HeroProxy>();
  bool isOpen = proxy<TroopPowerProxy>().isTroopsOpen(position).isOpen;
  const HeroInfo* hero = isOpen ? heroes.getHeroInfoWithPos(position) : nullptr;

  lock.setVisible(!isOpen);
  tip.setVisible(false);
  for (Node* part : {&head, &numBg}) part->setVisible(hero);
  mark.setVisible(isOpen && !hero);

  if (hero) {
    UIIcon::on(head).updateData({GamePowerConfig::Hero, hero->heroId, 1}, {.showNum = false, .isTouchable = false});
    num.setText(std::to_string(hero->heroLv));
  } else if (isOpen) {
    TextureManager::updateImageView(
        mark, heroes.getUnAddHero().empty() ? "images/hero/underAdd.png" : "images/hero/TxtKeShangZhen.png");
  }
}

bool HeroPost::isUnlockedOrSay(int position) {
  auto opening = proxy<TroopPowerProxy>().isTroopsOpen(position);
  if (!opening.isOpen) say(290055, opening.needs);  // {}级开放该位置
  return opening.isOpen;
}
