#include "modules/heroes/hero_pokedex/hero_pokedex_module.h"

#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/text_words.h"
#include "modules/heroes/hero_pokedex/hero_color_panel.h"

HeroPokedexPanel::HeroPokedexPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("tujian");
  tabs_.add<HeroWhitePanel>(TextWords::get(290019));   // 白色
  tabs_.add<HeroGreenPanel>(TextWords::get(290020));   // 绿色
  tabs_.add<HeroBluePanel>(TextWords::get(290021));    // 蓝色
  tabs_.add<HeroVioletPanel>(TextWords::get(290022));  // 紫色
}

HeroPokedexModule::HeroPokedexModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<HeroPokedexPanel>();
}

// The server wants to hear of the visit only while the player's main task is to join a legion. Its reason isn't known.
void HeroPokedexModule::onOpenModule(const ExtraMsg&) {
  const bool isToJoinLegion = !proxy<TaskProxy>().getHeroMissionFlag();
  if (isToJoinLegion) proxy<HeroProxy>().tellPokedexVisit();
}
