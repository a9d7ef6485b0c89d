#include "modules/war/lord_city/lord_city_module.h"

#include <fmt/format.h>

#include <set>

#include "component/screen/texture_manager.h"
#include "component/widget/social/chat_preview.h"
#include "component/widget/social/ui_chat_barrage.h"
#include "component/widget/world/ui_lord_city.h"
#include "framework/config_data_manager.h"
#include "game/modules/social.h"
#include "game/modules/war.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/text_words.h"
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

LordCityScreen::LordCityScreen(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(370094));  // 郡城争夺
  frame().setBgType(ModulePanelBgType::LORDCITY);
  frame().setHtmlStr("html/help_cityFight.html");
  ChatPreview::on(find("chat/chatTxt"));
  UIChatBarrage::on(find("barrage"));
  onTap(find("chat"), &LordCityScreen::onChat);
}

void LordCityScreen::showCity(Node& place, int cityId) {
  Row city = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId);
  if (!city) return;
  showLordCity(place.find("town/cityImg"), city);
  TextureManager::updateImageView(place.find("nameImg"), fmt::format("images/lordCity/Txt_name{}.png", cityId));
  TextureManager::updateImageView(place.find("numImg"), fmt::format("images/lordCity/Txt_num{}.png", cityId));
}

void LordCityScreen::onChat() { GameUi::current().openModule(Modules::ChatModule); }
