#include "modules/world/map/map_emperor_war_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/army/map_attack.h"
#include "component/widget/item_look.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_head_img.h"
#include "component/widget/world/ui_show_earn_panel.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/module_jump_manager.h"
#include "game/modules/war.h"
#include "game/proxy/player/own_legion.h"
#include "game/say.h"
#include "game/state_text.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/clock.h"

namespace {

// What holding a city brings. A camp strengthens its legion, as the table says in words. Other cities yield resources,
// which are shown by their pictures.
RichLabelLines earningsOf(Row city) {
  RichLabelLines lines;
  for (int id : city.cells<int>("occupyBuff")) {
    Row buff = ConfigDataManager::find(ConfigData::EmperorWarBuffConfig, id);
    if (city.num("type") == UIShowEarnPanel::CAMP) lines.push_back({{std::string(buff.text("buffInfo"))}});
    for (const RewardItem& item : EmperorCityProxy::getYields(buff)) {
      lines.push_back({RichText::picture(ItemLook::of(item, {.isRes = true}).url, 0.8f),
                       {" " + StringUtils::formatNumberByK3(double(item.num)) + "/H"}});
    }
  }
  return lines;
}

}  // namespace

MapEmperorWarPanel::MapEmperorWarPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("war/attackBtn"), &MapEmperorWarPanel::onAttack);
  onTap(find("war/earnBtn"), &MapEmperorWarPanel::onEarn);
  frame().setHelpHandle(handler(this, &MapEmperorWarPanel::onHelp));
  listen(AppEvent::PROXY_EMPEROR_CITY_WARON_UPDATE, &MapEmperorWarPanel::onUpdataEmperorWarPanel);
  listen(AppEvent::PROXY_BUILDING_MOVE, &MapEmperorWarPanel::askCityAgain);
}

Row MapEmperorWarPanel::config() {
  return ConfigDataManager::find(ConfigData::EmperorWarConfig, proxy<EmperorCityProxy>().getCity()->cityInfo.cityId);
}

void MapEmperorWarPanel::onUpdataEmperorWarPanel() {
  const auto& city = proxy<EmperorCityProxy>().getCity();
  if (!city) return;
  bool isAtWar = city->cityInfo.cityStatus == EmperorCityInfo::AT_WAR;

  setTitle(std::string(config().text("cityName")));
  TextureManager::updateImageView(find("cityImg"),
                                  "images/emperorCityIcon/icon_city" + std::to_string(config().num("type")) + ".png");

  const std::string& holder = city->cityInfo.legionName;
  setText("legionTxt", holder.empty() ? TextWords::get(Words::none) : holder);
  find<Text>("legionTxt").setColor(holder.empty() ? ColorUtils::wordBadColor : ColorUtils::wordNameColor);

  constexpr int beforeStates = 550002;  // 550003: 休战中
  setText("stateTxt", stateText(beforeStates, city->cityInfo.cityStatus));
  setText("posTxt", TextWords::get(Words::place, config().num("dataX"), config().num("dataY")));
  setText("timeTxt", TimeUtils::getStandardFormatTimeString8(city->marchTime));

  find("peace")->setVisible(!isAtWar);
  find("war")->setVisible(isAtWar);
  if (isAtWar) {
    showOccupation();
    return showDefenders();
  }

  setText("peace/titleTxt", UIShowEarnPanel::titleOf(config().num("type")));
  RichLabel::on(find("peace/infoTxt")).setString(earningsOf(config()));
  find("peace/openTxt")->setVisible(city->openTime > 0);
  setText("peace/openTxt", TextWords::get(550009, TimeUtils::setTimestampToString6(city->openTime)));  // 开启时间：{}
}

void MapEmperorWarPanel::showDefenders() {
  constexpr size_t teamsPerLine = 4;
  const auto& city = proxy<EmperorCityProxy>().getCity();
  std::vector<std::vector<EmperorTeamInfo>> lines;
  for (const EmperorTeamInfo& team : city->defTeamList) {
    if (lines.empty() || lines.back().size() == teamsPerLine) lines.emplace_back();
    lines.back().push_back(team);
  }

  // The defenders' legion is named only while it changes how far the city is occupied.
  setText("war/defLegionNameTxt", city->integralSpeed == 0 ? "" : city->defLegionName);
  find("war/nobodyTxt")->setVisible(lines.empty());
  fillRows(teams_, lines, &MapEmperorWarPanel::drawTeams);
}

void MapEmperorWarPanel::drawTeams(TeamLine& line, const std::vector<EmperorTeamInfo>& teams) {
  for (size_t i = 0; i < std::size(line.defenders); ++i) {
    Defender& defender = line.defenders[i];
    defender.root.setVisible(i < teams.size());
    if (i >= teams.size()) continue;
    UIHeadImg::on(defender.root.find("head"))
        .updateData({.icon = teams[i].headId, .playerId = teams[i].playerId, .kind = HeadData::ANY});
    defender.nameTxt.setText(teams[i].name);
  }
}

void MapEmperorWarPanel::showOccupation() {
  const auto& city = proxy<EmperorCityProxy>().getCity();
  int occupied = proxy<EmperorCityProxy>().getOccupyNum();
  int total = std::max(1, config().num("occupyNum"));
  int speed = city->integralSpeed;
  bar_.setProgress(occupied, total);
  TextureManager::updateImageView(bar_, speed < 0 ? "images/ui/barRed.png" : "images/ui/barGreen.png");

  const std::string& holder = city->cityInfo.legionName;
  const bool isCamp = config().num("type") == UIShowEarnPanel::CAMP;
  glow_.setPlaying(isCamp && occupied == total && isOwnLegion(holder));  // the camp strengthens the player's legion now

  std::string text;
  if (speed == 0) {
    text = holder.empty() ? "" : TextWords::get(Words::firmlyHeld);
  } else if (speed > 0 && occupied == total) {
    text = TextWords::get(550033);  // 已完全占领
  } else {
    int remaining = speed > 0 ? total - occupied : occupied;
    int seconds = remaining / std::abs(speed);
    text = TextWords::get(550012, TimeUtils::getStandardFormatTimeString8(seconds));  // 剩余时间：{}
  }

  setText("war/occupied/num", text);
}

bool MapEmperorWarPanel::isContestOver() {
  const auto& cities = proxy<EmperorCityProxy>();
  const auto& city = cities.getCity();
  if (city->cityInfo.cityStatus != EmperorCityInfo::AT_WAR || city->integralSpeed == 0) return false;
  if (city->integralSpeed < 0) return cities.getOccupyNum() == 0;
  // The defenders' legion becomes the holder when it has occupied the whole city.
  return cities.getOccupyNum() == config().num("occupyNum") && city->defLegionName != city->cityInfo.legionName;
}

// When the city is all occupied or all free, or its state is over, the server is asked every few seconds what follows.
void MapEmperorWarPanel::update() {
  constexpr int pause = 5;  // s
  auto& cities = proxy<EmperorCityProxy>();
  const auto& city = cities.getCity();
  if (!city) return;
  if (city->cityInfo.cityStatus == EmperorCityInfo::AT_WAR) showOccupation();

  const bool isOver = isContestOver() || cities.isStateOver();
  if (!isOver || Clock::now() - askedAt_ < pause) return;
  askedAt_ = Clock::now();
  askCityAgain();
}

void MapEmperorWarPanel::askCityAgain() {
  const auto& city = proxy<EmperorCityProxy>().getCity();
  if (!city) return;
  proxy<EmperorCityProxy>().askCity(city->cityInfo.cityId);
}

void MapEmperorWarPanel::onEarn() {
  UIShowEarnPanel::show(config().cells<int>("occupyBuff"), config().num("type"), TextWords::get(Words::whenWhollyHeld));
}

void MapEmperorWarPanel::onHelp() {
  hide();
  ModuleJumpManager::jump(Modules::EmperorCityModule, "EmperorCityHelpPanel");
}

void MapEmperorWarPanel::onAttack() {
  const RoleProxy& role = proxy<RoleProxy>();
  const auto& city = proxy<EmperorCityProxy>().getCity();

  const int minLevel = config().num("playerLevel");
  if (role.getRoleAttrInt(PlayerPowerDefine::POWER_level) < minLevel)
    return say(550029, minLevel);  // 主公达到{}级才能参战
  const int minLegionLevel = config().num("legionLevel");
  const int legionLevel = role.hasLegion() ? role.getLegionLevel() : 0;
  if (legionLevel < minLegionLevel) return say(550030, minLegionLevel);  // 加入同盟，且同盟达到{}级才能参战
  const auto ownTeams = std::ranges::count(city->defTeamList, role.getRoleName(), &EmperorTeamInfo::name);
  if (ownTeams >= config().num("troopsNum")) return say(550031);  // 已达到驻守部队上限
  if (city->nextStateTime > 0 && proxy<EmperorCityProxy>().getStateRemainTime() < city->marchTime)
    return say(Words::tooFarForBattle);

  TeamOpen target{.target = TeamOpen::Target::EMPEROR_CITY,
                  .tile = {config().num("dataX"), config().num("dataY")},
                  .otherCityStr = std::string(config().text("cityName")),
                  .marchTime = city->marchTime};
  hide();
  MapAttack::chooseTeam(target);
}
