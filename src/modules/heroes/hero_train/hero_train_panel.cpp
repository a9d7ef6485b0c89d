#include "modules/heroes/hero_train/hero_train_panel.h"

#include <fmt/format.h>

#include "game/game_ui.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/heroes/hero_train/hero_lv_up_panel.h"
#include "modules/heroes/hero_train/hero_star_up_panel.h"
#include "modules/heroes/hero_train/hero_strategics_panel.h"

HeroTrainPanel::HeroTrainPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("hero");
  frame().setCloseMultiBtn();  // leads straight back to the city
  tabs_.add<HeroLvUpPanel>(TextWords::get(Words::upgrade));
  tabs_.add<HeroStarUpPanel>(TextWords::get(Words::raiseStar));
  tabs_.add<HeroStrategicsPanel>(TextWords::get(290002));  // 兵法
  tabs_.condition = handler(this, &HeroTrainPanel::openMethod);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroTrainPanel::checkHeroLv);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &HeroTrainPanel::checkHeroLv);   // stars cost items
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroTrainPanel::checkHeroLv);  // heroes rise as far as the player's level
}

void HeroTrainPanel::checkHeroLv() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return;

  const auto& heroes = proxy<HeroProxy>();
  TabStrip& strip = tabs_.strip();
  tabs_.setBadge<HeroLvUpPanel>(HeroProxy::isCanGrow(*hero) ? heroes.getExpCardNum() : 0);
  tabs_.setBadge<HeroStarUpPanel>(heroes.isReadyForStar(*hero));
  // Stars bring war arts, so both begin at the same level.
  strip.setVisible(tabs_.indexOf(HeroStrategicsPanel::NAME), hero->heroLv >= HeroProxy::STAR_UP_LEVEL);
}

bool HeroTrainPanel::openMethod(std::string_view panel) {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (panel != HeroStarUpPanel::NAME || (hero && hero->heroLv >= HeroProxy::STAR_UP_LEVEL)) return true;
  GameUi::current().showSysMessage(fmt::format("当前武将达到{}级后解锁", HeroProxy::STAR_UP_LEVEL));
  return false;
}
