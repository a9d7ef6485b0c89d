#include "component/widget/world/ui_lord_city.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/badge.h"
#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/modules/legion.h"
#include "game/modules/war.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/clock.h"

namespace {

bool isWarOpen() { return proxy<BattleActivityProxy>().isUnlocked(ServerAction::LORDCITY_BATTLE); }

bool isWarOpenOrSay() {
  if (!isWarOpen()) say(370101);  // 郡城争夺暂未开放
  return isWarOpen();
}

std::string nameOf(int cityId) {
  return std::string(ConfigDataManager::find(ConfigData::CityBattleConfig, cityId).text("name"));
}

}  // namespace

void showLordCity(Sprite& picture, const Row& city) {
  TextureManager::updateImageView(picture, fmt::format("bg/map/iconCity{}.png", city.num("icon")));
  picture.setScale(city.num("iconScale") / 100.f);
}

UILordCityInfo::UILordCityInfo(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("voteBtn"), &UILordCityInfo::onVote);
  onTap(find("setChildBtn"), &UILordCityInfo::onVice);
  onTap(find("battleBtn"), &UILordCityInfo::onBattle);
  listen(AppEvent::PROXY_LORDCITY_INFO, &UILordCityInfo::onCityInfoUpdate);
}

Row UILordCityInfo::config() const { return ConfigDataManager::find(ConfigData::CityBattleConfig, cityId_); }

void UILordCityInfo::onCityInfoUpdate() {
  setTitle(nameOf(cityId_));
  showLordCity(find("town/cityImg"), config());

  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId_);
  auto nameOrNone = [](const std::string& name) { return name.empty() ? TextWords::get(Words::none) : name; };
  setText("holdLegion", host ? nameOrNone(host->hostLegion) : "");
  setText("holdCaptain", host ? nameOrNone(host->hostCommander) : "");
  setText("childLegion", host ? nameOrNone(host->viceLegion) : "");
  setText("childCaptain", host ? nameOrNone(host->viceCommander) : "");

  std::string buffs;
  for (Row tip : ConfigDataManager::filter(ConfigData::CityTipConfig, {{"groupID", cityId_}}))
    buffs += (buffs.empty() ? "" : "\n") + std::string(tip.text("panelTip"));
  setText("buffTxt", buffs);

  showTime();
  showWarning();
}

// A war begins by the clock, and the server says so only when it is asked.
void UILordCityInfo::update() {
  constexpr int patience = 5;  // s
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId_);

  bool isOld = !host || (host->isAtTruce() && double(host->startTime) <= GameConfig::run().serverTime);
  if (isOld && Clock::now() - askedAt_ >= patience) {
    askedAt_ = Clock::now();
    proxy<LordCityProxy>().askCity(cityId_);
  }

  showTime();
}

void UILordCityInfo::showTime() {
  const auto& cities = proxy<LordCityProxy>();
  const LordCityHost* host = cities.getCityHostById(cityId_);
  RichLabel& line = RichLabel::on(find("timeTxt"));

  if (!isWarOpen()) return line.setString({{{TextWords::get(370101), ColorUtils::wordGrayColor}}});  // 郡城争夺暂未开放
  if (!host) return line.setString({});

  int64_t ready = cities.getBattleReadyRemainTime(cityId_);
  if (host->isAtTruce() && double(host->startTime) > GameConfig::run().serverTime) {
    // 下次开战：
    line.setString(
        {{{TextWords::get(370020)}, {TimeUtils::setTimestampToString4(host->startTime), ColorUtils::wordGoodColor}}});
  } else if (host->isAtTruce()) {
    line.setString({{{TextWords::get(370076)}}});  // 郡城休战中: the next war has no date yet
  } else if (ready > 0) {
    // 距开战：
    line.setString(
        {{{TextWords::get(370019)}, {TimeUtils::getStandardFormatTimeString9(ready), ColorUtils::wordGoodColor}}});
  } else {
    line.setString({{{TextWords::get(370056)}}});  // 郡城争夺进行中
  }
}

// A legion brings fewer men if it already holds one to three cities, one of them of this city's level or a higher one.
// If it holds all four, there is none left to attack.
void UILordCityInfo::showWarning() {
  setText("warnTxt", "");
  const std::vector<int> ownCities = proxy<LordCityProxy>().getOwnCities();
  int heldCities = LordCityBattleProxy::getTroopCut(cityId_).cityCount;
  constexpr const char* nerfs[] = {"firstNerf", "secondNerf", "thirdNerf"};
  if (std::ranges::count(ownCities, cityId_) > 0 || heldCities < 1 || heldCities > int(std::size(nerfs))) return;

  std::string names;
  for (int id : ownCities) names += (names.empty() ? "" : "、") + nameOf(id);
  // 贵盟已占领{}，攻打{}将降低{}
  setText("warnTxt", TextWords::get(370100, names, nameOf(cityId_), std::string(config().text(nerfs[heldCities - 1]))));
}

void UILordCityInfo::onVote() {
  if (!isWarOpenOrSay()) return;
  proxy<LordCityAffairsProxy>().askVotes(cityId_);
  hide();
  module().show<UILordCityVote>(cityId_);
}

void UILordCityInfo::onVice() {
  if (!isWarOpenOrSay()) return;
  auto& affairs = proxy<LordCityAffairsProxy>();
  if (!affairs.getIsCanSetChildLegion(cityId_)) return say(370062);  // 只有城主才能任命副盟
  affairs.setChildLegion(cityId_);  // the legion itself is chosen in the list that opens now
  GameUi::current().openModule(Modules::LegionApplyModule);
}

void UILordCityInfo::onBattle() {
  if (!isWarOpenOrSay()) return;
  proxy<LordCityBattleProxy>().askPlayerInfo(cityId_);
  hide();
  GameUi::current().openModule(Modules::LordCityModule, {cityId_}, "LordCityBattlePanel");
}

UILordCityVote::UILordCityVote(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(370027));  // 投票
  listen(AppEvent::PROXY_LORDCITY_VOTEINFO, &UILordCityVote::onLordCityVoteUpdate);
  onGuardedTap(find("voteBtn"), &UILordCityVote::onVote);
  onTap(find("rewardBtn"), &UILordCityVote::onReward);
}

void UILordCityVote::onShowHandler() {
  chosenLegion_ = 0;
  onLordCityVoteUpdate();
}

void UILordCityVote::onLordCityVoteUpdate() {
  const LordCityVote& vote = proxy<LordCityAffairsProxy>().getVote(cityId_);
  bool hasVoted = vote.legionId > 0;
  if (hasVoted) chosenLegion_ = vote.legionId;

  fillRows(find("list"), vote.legions, &UILordCityVote::draw);
  setText("voteBtn", TextWords::get(hasVoted ? 370034 : 370027));  // 已投票 / 投票
  NodeUtils::setEnable(find("voteBtn"), !hasVoted);

  Badge{find("rewardBtn/dotBg")}.show(vote.hasReward());
}

void UILordCityVote::draw(Line& line, const LordCityVoteInfo& info) {
  line.name.setText(info.legionName);
  line.fight.setText(StringUtils::formatNumberByK3(double(info.capacity)));
  line.votes.setText(TextWords::get(370029, info.votes));  // {}票
  line.chosen.setVisible(info.legionId == chosenLegion_);
  onGuardedTap(line.root, &UILordCityVote::onChoose, info.legionId);
}

void UILordCityVote::onChoose(int64_t legionId) {
  if (proxy<LordCityAffairsProxy>().getVote(cityId_).legionId > 0) return;
  chosenLegion_ = chosenLegion_ == legionId ? 0 : legionId;
  onLordCityVoteUpdate();
}

void UILordCityVote::onVote() {
  constexpr int leastLevel = 20;
  const auto& cities = proxy<LordCityProxy>();
  const LordCityHost* host = cities.getCityHostById(cityId_);

  if (chosenLegion_ == 0) return say(370030);                             // 请选择一个同盟
  if (cities.getBattleReadyRemainTime(cityId_) == 0) return say(370071);  // 备战期间才能投票
  if (!host || host->isAtTruce()) return say(370076);                     // 郡城休战中

  const int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level);
  if (level < leastLevel) return say(370061);  // 主公20级后才能投票
  proxy<LordCityAffairsProxy>().vote(cityId_, chosenLegion_);
}

void UILordCityVote::onReward() {
  hide();
  module().show<UILordCityReward>(cityId_);
}

UILordCityReward::UILordCityReward(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(370028));  // 投票奖励
  onTap(find("joinRewardBtn"), &UILordCityReward::onTake);
  listen(AppEvent::PROXY_LORDCITY_VOTEINFO, &UILordCityReward::showButton);
}

// The reward for having voted at all, whoever wins.
void UILordCityReward::onShowHandler() {
  constexpr int onlyRow = 1;
  Row rewards = ConfigDataManager::find(ConfigData::CityGuessConfig, onlyRow);
  ComponentUtils::renderRewards(getPanelRoot(), rewards.cells<RewardItem>("failReward"));
  showButton();
}

void UILordCityReward::showButton() {
  const LordCityVote& vote = proxy<LordCityAffairsProxy>().getVote(cityId_);
  showClaim(find("joinRewardBtn"), claimOf(vote.hasReward(), vote.isRewardTaken));
}

void UILordCityReward::onTake() {
  if (proxy<LordCityAffairsProxy>().takeVoteReward(cityId_)) hide();
}
