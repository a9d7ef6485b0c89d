#include "modules/war/lord_city/lord_city_module.h"

#include <set>

#include "component/widget/world/ui_lord_city.h"
#include "game/modules/war.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "modules/war/lord_city/lord_city_battle_panel.h"
#include "modules/war/lord_city/lord_city_defence.h"
#include "modules/war/lord_city/lord_city_main_panel.h"

LordCityModule::LordCityModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LordCityMainPanel, LordCityBattlePanel, LordCityDefeatPanel, LordCityTeamSetPanel, LordCityBuffPanel,
            LordCityPowerPanel>();
  listen(AppEvent::PROXY_LORDCITY_STATECHANGE, &LordCityModule::onStateChange);
}

void LordCityModule::onOpenModule(const ExtraMsg& extraMsg) {
  if (const WhichCity* asked = extraMsg.get(Modules::LordCityModule)) cityId_ = asked->cityId;
  proxy<LordCityAffairsProxy>().askQualify();
}

void LordCityModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  if (const WhichCity* asked = extraMsg.get(Modules::LordCityModule)) cityId_ = asked->cityId;
  showAskedPanel(extraMsg);
}

void LordCityModule::openCityInfo(int cityId) {
  cityId_ = cityId;
  show<UILordCityInfo>(cityId);
}

// When the city's state changes, the panels that are about the old one close.
void LordCityModule::onStateChange(int cityId) {
  if (cityId != cityId_) return;
  const std::set<std::string_view> outdated = {UILordCityInfo::NAME, UILordCityReward::NAME, LordCityDefeatPanel::NAME,
                                               LordCityTeamSetPanel::NAME};
  for (BasicPanel* panel : builtPanels())
    if (outdated.contains(panel->getName())) panel->hide();
}
