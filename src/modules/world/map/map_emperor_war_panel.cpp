#include "modules/world/map/map_emperor_war_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/item_look.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/game_ui.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/world/map/map_module.h"
#include "platform/core/clock.h"

namespace {
constexpr int camp = 1;  // type of a city that strengthens its holder; the others yield resources
}

MapEmperorWarPanel::MapEmperorWarPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("attackBtn"), &MapEmperorWarPanel::onAttack);
}

Row MapEmperorWarPanel::config() {
  return ConfigDataManager::find(ConfigData::EmperorWarConfig, proxy<EmperorCityProxy>().getCity()->cityInfo.cityId);
}

void MapEmperorWarPanel::onUpdataEmperorWarPanel() {
  const auto& city = proxy<EmperorCityProxy>().getCity();
  if (!city) return;
  bool isFought = city->cityInfo.cityStatus == EmperorCityInfo::AT_WAR;
  setTitle(std::string(config().text("cityName")));
  TextureManager::updateImageView(find("cityImg"),
                                  "images/emperorCityIcon/icon_city" + std::to_string(config().num("type")) + ".png");
  const std::string& holder = city->cityInfo.legionName;
  setText("legionTxt", holder.empty() ? TextWords::get(3108) : holder);
  setText("stateTxt", TextWords::get(550002 + city->cityInfo.cityStatus));
  setText("posTxt", TextWords::get(306, config().num("dataX"), config().num("dataY")));
  setText("timeTxt", TimeUtils::getStandardFormatTimeString8(city->marchTime));
  setText("titleTxt", TextWords::get(config().num("type") == camp ? 550027 : 550028));
  setText("infoTxt", gains());
  setText("openTxt", isFought ? "" : TextWords::get(550009, TimeUtils::setTimestampToString6(city->openTime)));
  find("attackBtn")->setVisible(isFought);
  find("occupied")->setVisible(isFought);
  showOccupation();
}

std::string MapEmperorWarPanel::gains() const {
  std::string lines;
  for (int id : config().cells<int>("occupyBuff")) {
    Row buff = ConfigDataManager::find(ConfigData::EmperorWarBuffConfig, id);
    if (config().num("type") == camp) lines += (lines.empty() ? "" : "\n") + std::string(buff.text("buffInfo"));
    for (const RewardItem& item : buff.cells<RewardItem>("output"))
      lines += (lines.empty() ? "" : "   ") + ItemLook::of(item).name + " " + StringUtils::formatNumberByK3(double(item.num)) + "/H";
  }
  return lines;
}

void MapEmperorWarPanel::showOccupation() {
  const auto& city = proxy<EmperorCityProxy>().getCity();
  int held = proxy<EmperorCityProxy>().getOccupyNum(), whole = std::max(1, config().num("occupyNum"));
  ProgressBar& bar = find("occupied/bar");
  bar.setPercent(100 * float(held) / float(whole));
  int speed = city->integralSpeed;
  std::string text;
  if (speed == 0)
    text = city->cityInfo.legionName.empty() ? "" : TextWords::get(550032);
  else if (speed > 0 && held == whole)
    text = TextWords::get(550033);
  else
    text = TextWords::get(550012, TimeUtils::getStandardFormatTimeString8((speed > 0 ? whole - held : held) / std::abs(speed)));
  setText("occupied/num", text);
}

// What the server says when the city is all occupied or all free is asked for once in a while, not every second.
void MapEmperorWarPanel::update() {
  constexpr int patience = 5;  // s
  auto& cities = proxy<EmperorCityProxy>();
  const auto& city = cities.getCity();
  if (!city || city->integralSpeed == 0) return;
  showOccupation();
  int held = cities.getOccupyNum();
  bool isOver = city->integralSpeed > 0 ? held == config().num("occupyNum") && city->defLegionName != city->cityInfo.legionName
                                        : held == 0;
  if (!isOver || Clock::now() - askedAt_ < patience) return;
  askedAt_ = Clock::now();
  cities.askCity(city->cityInfo.cityId);
}

void MapEmperorWarPanel::onAttack() {
  const RoleProxy& role = proxy<RoleProxy>();
  const auto& teams = proxy<EmperorCityProxy>().getCity()->defTeamList;
  auto refuse = [](const std::string& why) { GameUi::current().showSysMessage(why); };
  if (int least = config().num("playerLevel"); role.getRoleAttrInt(PlayerPowerDefine::POWER_level) < least)
    return refuse(TextWords::get(550029, least));
  if (int least = config().num("legionLevel"); (role.hasLegion() ? role.getLegionLevel() : 0) < least)
    return refuse(TextWords::get(550030, least));
  if (std::ranges::count(teams, role.getRoleName(), &EmperorTeamInfo::name) >= config().num("troopsNum"))
    return refuse(TextWords::get(550031));
  TeamOpen target{.target = TeamOpen::Target::EMPEROR_CITY,
                  .tile = {config().num("dataX"), config().num("dataY")},
                  .otherCityStr = std::string(config().text("cityName"))};
  hide();
  module<MapModule>().actions.attackTown(target);
}
