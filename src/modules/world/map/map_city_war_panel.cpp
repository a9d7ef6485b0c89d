#include "modules/world/map/map_city_war_panel.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/army/map_attack.h"
#include "component/widget/item_look.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/in_range.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/proxy/player/own_legion.h"
#include "game/say.h"
#include "game/state_text.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {
using enum TownInfo::Status;

void appendLine(std::string& lines, std::string_view line) {
  if (!lines.empty()) lines += '\n';
  lines += line;
}
}  // namespace

MapCityWarPanel::MapCityWarPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setHtmlStr("html/help_townWar.html");
  onGuardedTap(warOnBtn_, &MapCityWarPanel::onWarOn);
  onTap(attackBtn_, &MapCityWarPanel::onAttack);
  onTap(defenseBtn_, &MapCityWarPanel::onDefend);
  onTap(tradeBtn_, &MapCityWarPanel::onTrade);
  onTap(find("reportBtn"), &MapCityWarPanel::onReport);
  listen(AppEvent::PROXY_WARCITY_TOWN_MINE, &MapCityWarPanel::showDeclarationsLeft);
  listen(AppEvent::PROXY_WARCITY_BATTLE_REPORT, &MapCityWarPanel::onOpenTownReportModule);
  listen(AppEvent::PROXY_WARCITY_TOWN_TRADE, &MapCityWarPanel::onOpenTownTradeModule);
}

void MapCityWarPanel::onShowHandler() {
  updateCityWarInfo();
  proxy<CityWarProxy>().askOwnTowns();  // tells how many declarations are left
}

void MapCityWarPanel::onHideHandler() { proxy<CityWarProxy>().leaveTown(); }

Row MapCityWarPanel::config() const {
  return ConfigDataManager::find(ConfigData::TownWarConfig, proxy<CityWarProxy>().getTown()->townInfo.townId);
}

bool MapCityWarPanel::isInWarOnLegion() const {
  return std::ranges::any_of(proxy<CityWarProxy>().getTown()->townLegionList, isOwnLegion, &TownLegion::legionName);
}

bool MapCityWarPanel::isHeldByOwnLegion() const {
  return isOwnLegion(proxy<CityWarProxy>().getTown()->townInfo.legionName);
}

void MapCityWarPanel::updateCityWarInfo() {
  const auto& town = proxy<CityWarProxy>().getTown();
  if (!town) return;

  setTitle(std::string(config().text("stateName")));
  TextureManager::updateImageView(find("picture"),
                                  "images/map/town" + std::to_string(config().num("cityIcon")) + ".png");
  setText("posTxt", TextWords::get(Words::place, town->townInfo.x, town->townInfo.y));

  const std::string& holder = town->townInfo.legionName;
  setText("legionTxt", holder.empty() ? TextWords::get(471022) : holder);  // 无人占领
  find<Text>("legionTxt").setColor(holder.empty() ? ColorUtils::wordBadColor : ColorUtils::wordYellowColor01);
  setText("timeTxt", TimeUtils::getStandardFormatTimeString8(town->marchTime));

  showState();
  bool isWar = town->townInfo.townStatus == AT_WAR;
  setText("infoTxt", "");
  if (isWar) {
    showWar(*town);
  } else {
    showPeace(*town);
  }
  setBtnShow(town->townInfo.townStatus);
}

void MapCityWarPanel::showState() {
  const auto& town = proxy<CityWarProxy>().getTown();
  if (!town) return;

  // Nobody declares war on a town of his own legion.
  bool isAtPeace = town->townInfo.townStatus == OPEN && isHeldByOwnLegion();
  constexpr int notOpen = 471002;  // 尚未开放, and so on for each status
  std::string state = isAtPeace ? TextWords::get(Words::firmlyHeld) : stateText(notOpen, town->townInfo.townStatus);

  const std::string countdown = CityWarProxy::countdownText(proxy<CityWarProxy>().getNextStateTime());
  setText("stateTxt", countdown.empty() ? state : state + " (" + countdown + ")");
}

void MapCityWarPanel::showPeace(const TownState& town) {
  // 参战条件：同盟{}级，主公{}级
  std::string lines = TextWords::get(471035, config().num("legionLevel"), config().num("playerLevel"));
  // 出战部队战力不低于{}
  if (town.minAttackCapacity > 0)
    appendLine(lines, TextWords::get(471037, StringUtils::formatNumberByK3(double(town.minAttackCapacity))));
  // 宣战所需战力：{}
  if (town.minWarOnCapacity > 0)
    appendLine(lines, TextWords::get(471038, StringUtils::formatNumberByK(double(town.minWarOnCapacity))));

  for (int group : town.buffIdList) {
    for (Row buff : ConfigDataManager::filter(ConfigData::TownWarBuffConfig, {{"buffGroundId", group}}))
      appendLine(lines, buff.text("buffInfo"));
  }

  int legionLevel = std::max(1, proxy<RoleProxy>().getLegionLevel());  // without a legion: the level of a new one
  std::string rewards;
  for (Row reward : ConfigDataManager::table(ConfigData::TownWarPointRewardConfig)) {
    if (reward.num("rewardGroup") != config().num("pointRewardGroupID") || !isInRange(reward, "legionLv", legionLevel))
      continue;
    for (const RewardItem& item : reward.cells<RewardItem>("pointReward")) {
      if (!rewards.empty()) rewards += "，";
      rewards += ItemLook::of(item).name + "×" + std::to_string(item.num);
    }
    break;
  }

  appendLine(lines, TextWords::get(471036) + rewards);  // 占领奖励：
  appendLine(lines, TextWords::get(471033));            // 占领的城镇计入同盟的封疆榜排名
  appendLine(lines, TextWords::get(471034));            // 占领期间同盟成员可派兵驻守
  setText("infoTxt", lines);
}

void MapCityWarPanel::showWar(const TownState& town) {
  std::string legions;
  for (const TownLegion& legion : town.townLegionList) {
    if (!legions.empty()) legions += "、";
    legions += legion.legionName;
  }
  std::string lines = TextWords::get(471041, legions.empty() ? TextWords::get(Words::none) : legions);  // 宣战同盟：{}
  if (Row nerf = ConfigDataManager::find(ConfigData::TownWarDebuffConfig, town.deBuffId))
    appendLine(lines, nerf.text("info"));

  constexpr int attackers = 1;
  bool isAttacker = town.teamInfo.type == attackers;
  const int teamsText = isAttacker ? 471017 : 471019;  // 攻方部队：{} / 守方部队：{}
  const int powerText = isAttacker ? 471018 : 471020;  // 攻方战力：{} / 守方战力：{}
  const std::string power = StringUtils::formatNumberByK3(double(town.teamInfo.totalCapacity));
  appendLine(lines, TextWords::get(471040, town.teamInfo.selfTeamNum));  // 我的部队：{}
  appendLine(lines, TextWords::get(teamsText, town.teamInfo.totalTeamNum));
  appendLine(lines, TextWords::get(powerText, power));

  // 出战部队战力不低于{}
  if (town.minAttackCapacity > 0)
    appendLine(lines, TextWords::get(471037, StringUtils::formatNumberByK3(double(town.minAttackCapacity))));
  for (int id : config().cells<int>(isHeldByOwnLegion() ? "defFightBuff" : "actFightBuff")) {
    std::string buff(ConfigDataManager::find(ConfigData::TownWarFightBuffConfig, id).text("buffInfo"));
    bool isOn = std::ranges::count(town.fightBuffIdList, id) > 0;
    appendLine(lines, isOn ? buff + TextWords::get(471042) : buff);  // （已激活）
  }

  setText("infoTxt", lines);
}

void MapCityWarPanel::setBtnShow(int status) {
  bool isOwn = isHeldByOwnLegion();
  bool hasDeclaredWar = isInWarOnLegion();
  attackBtn_.setVisible(!isOwn && hasDeclaredWar && status == AT_WAR);
  const bool canDeclareWar =
      status == OPEN || status == RESTS || status == PROTECTED || (status == AT_WAR && !hasDeclaredWar);
  warOnBtn_.setVisible(!isOwn && canDeclareWar);
  NodeUtils::setEnable(warOnBtn_, status == OPEN || status == AT_WAR);
  defenseBtn_.setVisible(isOwn);
  tradeBtn_.setVisible(isOwn && config().num("tradeOpen") != 0);
  const float middle = warOnBtn_.x();
  // Opposite the trade button, or alone in the middle.
  defenseBtn_.setX(tradeBtn_.isVisible() ? 2 * middle - tradeBtn_.x() : middle);
  showDeclarationsLeft();
}

// Each declaration of war takes one of the few that the legion has in a day.
void MapCityWarPanel::showDeclarationsLeft() {
  const TownTimes& times = proxy<CityWarProxy>().getWarOnTimes();
  bool isShown = times.maxTimes > 0 && warOnBtn_.isVisible() && proxy<RoleProxy>().hasLegion();
  // 今日可宣战：
  setText("timesTxt", isShown ? fmt::format("{}{}/{}", TextWords::get(550035), times.remainTimes, times.maxTimes) : "");
}

void MapCityWarPanel::onWarOn() { proxy<CityWarProxy>().declareWar(); }

void MapCityWarPanel::onAttack() {
  int minLevel = config().num("playerLevel");
  // 主公达到{}级才能攻打城镇
  if (proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) < minLevel) return say(471030, minLevel);

  const int marchTime = proxy<CityWarProxy>().getTown()->marchTime;
  if (proxy<CityWarProxy>().getNextStateTime() < marchTime) return say(Words::tooFarForBattle);
  prepareTeam(marchTime);
}

void MapCityWarPanel::onDefend() {
  constexpr int anyTime = 0;  // a garrison needn't be there before a war ends
  prepareTeam(anyTime);
}

void MapCityWarPanel::prepareTeam(int marchTime) {
  TownInfo town = proxy<CityWarProxy>().getTown()->townInfo;
  TeamOpen target{.target = TeamOpen::Target::TOWN,
                  .tile = town.place(),
                  .otherCityStr = std::string(config().text("stateName")),
                  .legionName = town.legionName,
                  .marchTime = marchTime};
  hide();
  MapAttack::chooseTeam(target);
}

void MapCityWarPanel::onTrade() { proxy<CityWarProxy>().askTradeOffers(config().num("ID")); }

// The report may be about a town that the player looked at before.
void MapCityWarPanel::onOpenTownReportModule(WorldTile tile) {
  const TownInfo& town = proxy<CityWarProxy>().getTown()->townInfo;
  if (tile != town.place() || GameUi::current().hasPlayerMovedOn()) return;
  hide();
  GameUi::current().openModule(Modules::TownReportModule, tile);
}

void MapCityWarPanel::onOpenTownTradeModule(int townId) {
  if (townId != config().num("ID") || GameUi::current().hasPlayerMovedOn()) return;
  hide();
  GameUi::current().openModule(Modules::TownTradeModule, {townId});
}

void MapCityWarPanel::onReport() { proxy<CityWarProxy>().askBattleReport(config().num("ID")); }
