#include "modules/events/parts_god/parts_god_module.h"

#include "game/text_words.h"
#include "game/words.h"
#include "modules/events/parts_god/parts_god_create_main_panel.h"

PartsGodModule::PartsGodModule() : ActivityModule(ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID) {
  addPanels<PartsGodCreatePanel>();
}

PartsGodCreatePanel::PartsGodCreatePanel(const PanelPlace& place) : RankedActivityPanel(place) {
  setTitleImg("partsGod");
  setBusyWhileAsking(proxy<ForgingProxy>(), {.onTap = Words::underWay});
  tabs_.add<PartsGodCreateMainPanel>(TextWords::get(18019));  // 锻造
  addRanking<PartsGodRankPanel>(TextWords::get(Words::ranking));
}
