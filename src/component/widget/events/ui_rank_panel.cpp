#include "component/widget/events/ui_rank_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

UITabRankPanel::UITabRankPanel(BasicPanel& owner, Node& place) : BasicComponent(place), owner_(owner) {
  constexpr int headings[] = {280005, 280006, 280007, 280008};  // 排名, 名称, 等级, 积分
  for (int i = 0; i < 4; ++i) setText("heading" + std::to_string(i + 1), TextWords::get(headings[i]));

  setText("own/rewardBtn", TextWords::get(Words::allRewards));
  onTap(find("own/rewardBtn"), &UITabRankPanel::onReward);
  onTap(find("own/tipBtn"), &UITabRankPanel::onTip);
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UITabRankPanel::showOwnLevel));
  showOwnLevel();
}

void UITabRankPanel::updateData(const RankPanelData& data) {
  const std::string title = data.titleText.empty() ? TextWords::get(280008) : data.titleText;  // 积分
  rankID_ = data.rankID;
  tipText_ = data.tipText;
  isShort_ = data.isShort;

  setText("heading4", title);
  setText("own/numCaption", "当前" + title);

  bool hasLevels = data.levelText.empty();
  setText("heading3", hasLevels ? TextWords::get(280007) : data.levelText);  // 等级
  for (const char* own : {"own/lvCaption", "own/lvTxt"}) find(own)->setVisible(hasLevels);

  find("own/rewardBtn")->setVisible(data.rankID != 0);
  find("own/tipBtn")->setVisible(!data.tipText.empty());

  const ActivityRankInfo& mine = data.myRankInfo;
  const bool isRankingKnown = data.activityRankInfos.has_value();
  setText("own/rankTxt", isRankingKnown ? ComponentUtils::placeText(mine.rank) : "");
  setText("own/numTxt", isRankingKnown || data.ownScore ? scoreText(data.ownScore.value_or(mine.rankValue)) : "");
  fillRows(list_, data.activityRankInfos, &UITabRankPanel::drawPlace);
}

void UITabRankPanel::showOwnLevel() {
  setText("own/lvTxt", std::to_string(proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level)));
}

std::string UITabRankPanel::scoreText(int64_t score) const {
  return isShort_ ? StringUtils::formatNumberByK3(double(score)) : std::to_string(score);
}

// The ranking by a legion's riches asks for no least score or level, so its rules are another text.
void UITabRankPanel::show(const LimitActivityInfo& activity, std::optional<int64_t> points) {
  Row rules = ConfigDataManager::find(ConfigData::CurrentRankingConfig, activity.rankId);
  const ActivityRanking* ranking = proxy<ActivityRankProxy>().getRankInfoById(activity.activityId);
  bool isOfRiches = activity.uitype == ActivityDefine::LIMIT_LEGIONRICH_ID;

  const std::string richesRules = TextWords::get(394017, rules.num("number"));  // 排名前{}的玩家可获得奖励
  // 积分达到{}且主公等级达到{}级方可上榜，仅展示前{}名
  const std::string usualRules =
      TextWords::get(280003, rules.num("ntegralcondition"), rules.num("levelcondition"), rules.num("number"));

  updateData({.activityRankInfos = ranking ? std::optional(ranking->activityRankInfos) : std::nullopt,
              .myRankInfo = proxy<ActivityRankProxy>().getOwnPlace(activity.activityId),
              .ownScore = points,
              .tipText = isOfRiches ? richesRules : usualRules,
              .rankID = rules.num("rankingreward"),
              .isShort = isOfRiches});
}

void UITabRankPanel::drawPlace(Place& place, const ActivityRankInfo& info) {
  ComponentUtils::renderPlace(place.medal, place.rank, info.rank);
  place.name.setText(info.name);
  place.level.setText(std::to_string(info.level));
  place.value.setText(scoreText(info.rankValue));
  place.own.setVisible(info.name == proxy<RoleProxy>().getRoleName());
}

void UITabRankPanel::onReward() { owner_.module().show<UIRankReward>(rankID_); }

void UITabRankPanel::onTip() {
  UITip::show({RichLine{RichText(tipText_, 20, ColorUtils::commonColor::MiaoShu)}},
              TextWords::get(Words::activityRules));
}

UIRankPanel::UIRankPanel(const PanelPlace& place) : BasicPanel(place) { setTitleImg("rank"); }

// ---- rewards

UIRankReward::UIRankReward(const PanelPlace& place) : BasicPanel(place) { setTitle(TextWords::get(Words::allRewards)); }

void UIRankReward::setSubject(int rankID) {
  fillRows(find("list"), ConfigDataManager::filter(ConfigData::CRankingRewardConfig, {{"rankingreward", rankID}}),
           &RewardTier::show);
}

void RewardTier::show(const Row& places) {
  int first = places.num("ranking");
  int last = places.num("rankingii");
  Text& title = root.find("titleTxt");
  // 第{}至{}名
  title.setText(first == last ? TextWords::get(Words::rank, first) : TextWords::get(250028, first, last));
  ComponentUtils::renderRewards(root, places.cells<RewardItem>("reward"));
}
