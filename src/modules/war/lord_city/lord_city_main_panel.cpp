#include "modules/war/lord_city/lord_city_main_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/game_config.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/say.h"
#include "modules/war/lord_city/lord_city_defence.h"

// When the city is fought for, as the table says: "每周一、四 20:50". If the server has other hours, its next one is shown.
static RichLine openingOf(const LordCityInfo& city) {
  Row config = ConfigDataManager::find(ConfigData::CityBattleConfig, city.cityId);
  const int openingTime = config.num("prepareTime");  // 2050: at 20:50
  const std::string hour = fmt::format("{:02}:{:02}", openingTime / 100, openingTime % 100);
  const std::string next = TimeUtils::setTimestampToString4(city.startTime);
  const bool isAtOtherHour = double(city.startTime) > GameConfig::run().serverTime && !next.ends_with(hour);
  if (isAtOtherHour) return {{TextWords::get(370020)}, {next, ColorUtils::wordGreenColor}};  // 下次开战：

  const int daysText = 370000 + config.num("timeID");  // such as 每周一、四 {}
  return {{TextWords::get(370078)}, {TextWords::get(daysText, hour), ColorUtils::wordGreenColor}};  // 开战：
}

LordCityMainPanel::LordCityMainPanel(const PanelPlace& place) : LordCityScreen(place) {
  onTap(find("facts/powerBtn"), &LordCityMainPanel::onPower);

  // Pictures and names of the cities are shown at once, the rest when the server has answered.
  for (int id = 1; id <= int(cityViews_.size()); ++id) {
    showCity(cityViews_[size_t(id - 1)].root, id);
    onTap(cityViews_[size_t(id - 1)].root, &LordCityMainPanel::onCity, id, {.tint = true});
    onTap(cityViews_[size_t(id - 1)].box, &LordCityMainPanel::onBox, id);
  }

  listen(AppEvent::PROXY_LORDCITY_UPDATE, &LordCityMainPanel::drawCities);
  listen(AppEvent::PROXY_LORDCITY_UPDATESTATE, &LordCityMainPanel::drawCity);
  listen(AppEvent::PROXY_LORDCITY_QUALIFY, &LordCityMainPanel::showQualify);
}

void LordCityMainPanel::onShowHandler() {
  proxy<LordCityProxy>().askCities();
  proxy<LordCityAffairsProxy>().askQualify();
  drawCities();
  showQualify();
}

void LordCityMainPanel::drawCities() {
  const auto& cities = proxy<LordCityProxy>().getCityInfoMap();
  for (int id = 1; id <= int(cityViews_.size()); ++id) {
    bool exists = cities.empty() || cities.contains(id);  // a server may have fewer cities
    cityViews_[size_t(id - 1)].root.setVisible(exists && ConfigDataManager::find(ConfigData::CityBattleConfig, id));
  }
  for (const auto& [id, city] : cities) drawCity(city);
}

void LordCityMainPanel::drawCity(const LordCityInfo& city) {
  if (city.cityId < 1 || city.cityId > int(cityViews_.size())) return;
  CityView& view = cityViews_[size_t(city.cityId - 1)];

  RichLabel::on(view.opens).setString({openingOf(city)});
  bool isFree = city.legionName.empty();
  const RichText holder = isFree ? RichText(TextWords::get(370000), ColorUtils::wordGreenColor)  // 无人占领
                                 : RichText(city.legionName, ColorUtils::wordColorDark04);
  RichLabel::on(view.legion).setString({{{TextWords::get(370079)}, holder}});  // 占领：

  view.box.setVisible(city.rewardState != LordCityInfo::NONE);
  const bool isTaken = city.rewardState == LordCityInfo::TAKEN;
  const char* boxPicture = isTaken ? "images/lordCity/boxOpened.png" : "images/lordCity/boxClose.png";
  TextureManager::updateButtonNormal(view.box, boxPicture);
  showState(view, city.cityId);
}

// ---- how far the wars are

void LordCityMainPanel::update() {
  for (const auto& [id, city] : proxy<LordCityProxy>().getCityInfoMap())
    if (id >= 1 && id <= int(cityViews_.size())) showState(cityViews_[size_t(id - 1)], id);
}

void LordCityMainPanel::showState(CityView& view, int cityId) {
  const auto& cities = proxy<LordCityProxy>();
  const LordCityHost* host = cities.getCityHostById(cityId);
  const LordCityInfo* city = cities.getCityInfoById(cityId);
  // The client asks for the host of each city at war. So if there is none, the city is at truce.
  bool isWar = host && !host->isAtTruce() && city && city->cityState != LordCityInfo::TRUCE;
  int64_t readyTime = cities.getBattleReadyRemainTime(cityId);  // seconds until the armies may attack

  view.time.setVisible(isWar);
  if (isWar) {
    const int64_t secondsLeft = readyTime > 0 ? readyTime : cities.getBattleRemainTime(cityId);
    view.time.setText(TimeUtils::getStandardFormatTimeString(secondsLeft));
  }

  std::string mark = "images/lordCity/iconTruce.png";
  int state = 370082;  // 休战中
  if (isWar) {
    bool canFight = proxy<LordCityAffairsProxy>().getMyQualify();
    mark = canFight ? "images/lordCity/iconJoinFight.png" : "images/lordCity/iconWatchFight.png";
    state = readyTime > 0 ? 370080 : 370081;  // 备战中 / 交战中
  }
  view.state.setText(TextWords::get(state));

  if (view.shownMark == mark) return;
  view.shownMark = mark;
  TextureManager::updateImageView(view.mark, mark);
  view.knife.setPlaying(isWar);
  view.frame.setPlaying(isWar);
}

void LordCityMainPanel::showQualify() {
  bool canFight = proxy<LordCityAffairsProxy>().getMyQualify();
  find("facts/qualifyTxt")->setVisible(proxy<LordCityAffairsProxy>().getPowerInfos().has_value());
  const RichText answer = canFight ? RichText(TextWords::get(370093), ColorUtils::wordGreenColor)    // 可以参战
                                   : RichText(TextWords::get(370092), ColorUtils::wordColorDark04);  // 只能观战
  const RichText question(TextWords::get(370091));                                                   // 参战资格：
  RichLabel::on(find("facts/qualifyTxt")).setString({{question, answer}});
  update();
}

// ---- the ways from here

void LordCityMainPanel::onCity(int cityId) {
  proxy<LordCityProxy>().askCity(cityId);
  proxy<LordCityBattleProxy>().askPlayerInfo(cityId);
  module<LordCityModule>().openCityInfo(cityId);
}

void LordCityMainPanel::onBox(int cityId) {
  const LordCityInfo* city = proxy<LordCityProxy>().getCityInfoById(cityId);
  if (city && city->rewardState == LordCityInfo::TAKEN) return say(370084);  // 奖励已领取
  proxy<LordCityAffairsProxy>().takeCityReward(cityId);
}

void LordCityMainPanel::onPower() { module().show<LordCityPowerPanel>(); }
