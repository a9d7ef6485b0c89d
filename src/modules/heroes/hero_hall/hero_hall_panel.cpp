#include "modules/heroes/hero_hall/hero_hall_panel.h"

#include "game/text_words.h"
#include "modules/heroes/hero_hall/hero_hall_formation_panel.h"
#include "modules/heroes/hero_hall/hero_patch_panel.h"

HeroHallPanel::HeroHallPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("jiangjunfu");
  frame().setHtmlStr("html/help_equip.html");
  tabs.add<HeroHallTrainPanel>(TextWords::get(290065));
  tabs.add<HeroPatchPanel>(TextWords::get(290011));
  tabs.add<HeroHallFormationPanel>(TextWords::get(290010));
}
