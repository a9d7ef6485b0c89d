#include "modules/heroes/hero_hall/hero_hall_panel.h"

#include "component/screen/basic_module.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/heroes/hero_hall/hero_hall_formation_panel.h"
#include "modules/heroes/hero_hall/hero_hall_popups.h"
#include "modules/heroes/hero_hall/hero_patch_panel.h"

HeroHallPanel::HeroHallPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("jiangjunfu");
  frame().setHtmlStr("html/help_equip.html");
  tabs_.add<HeroHallTrainPanel>(TextWords::get(Words::heroes));
  tabs_.add<HeroPatchPanel>(TextWords::get(290011));  // 将魂
  tabs_.add<HeroHallFormationPanel>(TextWords::get(Words::formation));
}

HeroHallTrainPanel::HeroHallTrainPanel(const PanelPlace& place) : BasicPanel(place) {
  heroes_.onExpCard = handler(this, &HeroHallTrainPanel::onExpCard);
}

void HeroHallTrainPanel::onExpCard(const HeroInfo& card) { module().show<HeroHallSalePanel>(card.heroDbId); }
