#include "modules/war/lord_city/lord_city_main_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/chat_preview.h"
#include "component/widget/social/ui_chat_barrage.h"
#include "component/widget/world/ui_lord_city.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/game_config.h"
#include "game/modules/social.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/war/lord_city/lord_city_defence.h"

// When the city is fought for, as the table has it: "每周一、四 20:50". A server that has other hours tells the next one.
static RichLine openingOf(const LordCityInfo& city) {
  Row config = ConfigDataManager::find(ConfigData::CityBattleConfig, city.cityId);
  const int opens = config.num("prepareTime");  // 2050: at 20:50
  const std::string hour = fmt::format("{:02}:{:02}", opens / 100, opens % 100);
  const std::string next = TimeUtils::setTimestampToString4(city.startTime);
  if (double(city.startTime) > GameConfig::run().serverTime && !next.ends_with(hour))
    return {{TextWords::get(370020)}, {next, ColorUtils::wordGreenColor}};  // 下次开战：
  // Such as 每周一、四 {}
  const int days = 370000 + config.num("timeID");
  return {{TextWords::get(370078)}, {TextWords::get(days, hour), ColorUtils::wordGreenColor}};  // 开战：
}

LordCityMainPanel::LordCityMainPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::lordCityWar));
  frame().setBgType(ModulePanelBgType::LORDCITY);
  frame().setHtmlStr("html/help_cityFight.html");

  ChatPreview::on(find("chat/chatTxt"));
  UIChatBarrage::on(find("barrage"));
  onHarmlessTap(find("chat"), &LordCityMainPanel::onChat);
  onHarmlessTap(find("facts/powerBtn"), &LordCityMainPanel::onPower);

  for (int id = 1; id <= int(slots_.size()); ++id) {
    build(slots_[size_t(id - 1)], id);
    onHarmlessTap(slots_[size_t(id - 1)].root, &LordCityMainPanel::onCity, id, {.tint = true});
    onHarmlessTap(slots_[size_t(id - 1)].box, &LordCityMainPanel::onBox, id);
  }

  listen(AppEvent::PROXY_LORDCITY_UPDATE, &LordCityMainPanel::drawCities);
  listen(AppEvent::PROXY_LORDCITY_UPDATESTATE, &LordCityMainPanel::drawCity);
  listen(AppEvent::PROXY_LORDCITY_QUALIFY, &LordCityMainPanel::showQualify);
}

// What is always true of a city stands there at once; the rest comes with the server's answer.
void LordCityMainPanel::build(Slot& slot, int cityId) {
  Row config = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId);
  if (!config) return;
  showLordCity(slot.cityImg, config);
  TextureManager::updateImageView(slot.nameImg, fmt::format("images/lordCity/Txt_name{}.png", cityId));
  TextureManager::updateImageView(slot.numImg, fmt::format("images/lordCity/Txt_num{}.png", cityId));
}

void LordCityMainPanel::onShowHandler() {
  proxy<LordCityProxy>().askCities();
  proxy<LordCityAffairsProxy>().askQualify();
  drawCities();
  showQualify();
}

void LordCityMainPanel::drawCities() {
  const auto& cities = proxy<LordCityProxy>().getCityInfoMap();
  for (int id = 1; id <= int(slots_.size()); ++id) {
    bool isThere = cities.empty() || cities.contains(id);  // a server may have fewer of them
    slots_[size_t(id - 1)].root.setVisible(isThere && ConfigDataManager::find(ConfigData::CityBattleConfig, id));
  }
  for (const auto& [id, city] : cities) drawCity(city);
}

void LordCityMainPanel::drawCity(const LordCityInfo& city) {
  if (city.cityId < 1 || city.cityId > int(slots_.size())) return;
  Slot& slot = slots_[size_t(city.cityId - 1)];

  RichLabel::on(slot.opens).setString({openingOf(city)});
  bool isFree = city.legionName.empty();
  RichLabel::on(slot.legion)
      .setString({{{TextWords::get(370079)},                            // 占领：
                   {isFree ? TextWords::get(370000) : city.legionName,  // 无人占领
                    isFree ? ColorUtils::wordGreenColor : ColorUtils::wordColorDark04}}});

  slot.box.setVisible(city.rewardState != LordCityInfo::NONE);
  TextureManager::updateButtonNormal(slot.box, city.rewardState == LordCityInfo::TAKEN
                                                   ? "images/lordCity/boxOpened.png"
                                                   : "images/lordCity/boxClose.png");
  showState(slot, city.cityId);
}

// ---- how far the wars are

void LordCityMainPanel::update() {
  for (const auto& [id, city] : proxy<LordCityProxy>().getCityInfoMap())
    if (id >= 1 && id <= int(slots_.size())) showState(slots_[size_t(id - 1)], id);
}

void LordCityMainPanel::showState(Slot& slot, int cityId) {
  const auto& cities = proxy<LordCityProxy>();
  const LordCityHost* host = cities.getCityHostById(cityId);
  const LordCityInfo* city = cities.getCityInfoById(cityId);
  // The client asks for the host of each city at war. So if there is none, the city is at truce.
  bool isWar = host && !host->isAtTruce() && city && city->cityState != LordCityInfo::TRUCE;
  int64_t ready = cities.getBattleReadyRemainTime(cityId);

  slot.time.setVisible(isWar);
  if (isWar)
    slot.time.setText(TimeUtils::getStandardFormatTimeString(ready > 0 ? ready : cities.getBattleRemainTime(cityId)));

  std::string mark = "images/lordCity/iconTruce.png";
  int state = 370082;  // 休战中
  if (isWar) {
    bool canFight = proxy<LordCityAffairsProxy>().getMyQualify();
    mark = canFight ? "images/lordCity/iconJoinFight.png" : "images/lordCity/iconWatchFight.png";
    state = ready > 0 ? 370080 : 370081;  // 备战中 / 交战中
  }
  slot.state.setText(TextWords::get(state));

  if (slot.markShown == mark) return;
  slot.markShown = mark;
  TextureManager::updateImageView(slot.mark, mark);
  slot.knife.setPlaying(isWar);
  slot.frame.setPlaying(isWar);
}

void LordCityMainPanel::showQualify() {
  bool canFight = proxy<LordCityAffairsProxy>().getMyQualify();
  find("facts/qualifyTxt")->setVisible(proxy<LordCityAffairsProxy>().getPowerInfos().has_value());
  RichLabel::on(find("facts/qualifyTxt"))
      .setString({{{TextWords::get(370091)},                     // 参战资格：
                   {TextWords::get(canFight ? 370093 : 370092),  // 可以参战 / 只能观战
                    canFight ? ColorUtils::wordGreenColor : ColorUtils::wordColorDark04}}});
  update();
}

// ---- the ways from here

void LordCityMainPanel::onCity(int cityId) {
  proxy<LordCityProxy>().askCity(cityId);
  proxy<LordCityBattleProxy>().askPlayerInfo(cityId);
  module<LordCityModule>().lookAt(cityId);
}

void LordCityMainPanel::onBox(int cityId) {
  const LordCityInfo* city = proxy<LordCityProxy>().getCityInfoById(cityId);
  if (city && city->rewardState == LordCityInfo::TAKEN) return say(370084);  // 奖励已领取
  proxy<LordCityAffairsProxy>().takeCityReward(cityId);
}

void LordCityMainPanel::onPower() { module().show<LordCityPowerPanel>(); }
void LordCityMainPanel::onChat() { GameUi::current().openModule(Modules::ChatModule); }
