#include "modules/events/parts_god/parts_god_module.h"

#include "game/text_words.h"
#include "modules/events/parts_god/parts_god_create_main_panel.h"

PartsGodModule::PartsGodModule() : ActivityModule(ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID) {
  panels<PartsGodCreatePanel, PartsGodCreateMainPanel, PartsGodRankPanel>();
}

// ---- the frame

PartsGodCreatePanel::PartsGodCreatePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("partsGod");
  staysFor(proxy<ForgingProxy>(), 280010);
  tabs.add<PartsGodCreateMainPanel>(TextWords::get(18019));
  tabs.add<PartsGodRankPanel>(TextWords::get(18017));
  tabs.condition = handler(this, &PartsGodCreatePanel::onTab);
}

void PartsGodCreatePanel::onShowHandler() { tabs.strip().setVisible(1, module<PartsGodModule>().hasRanking()); }
bool PartsGodCreatePanel::onTab(std::string_view panel) {
  if (isBusy()) return false;
  frame().setBgType(panel == PartsGodRankPanel::NAME ? ModulePanelBgType::NONE : ModulePanelBgType::ACTIVITY);
  return true;
}
