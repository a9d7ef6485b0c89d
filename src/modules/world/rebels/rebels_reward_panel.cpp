#include "modules/world/rebels/rebels_reward_panel.h"

#include "component/widget/claim_button.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "game/text_words.h"
#include "game/words.h"

RebelsRewardPanel::RebelsRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  sides_.add(TextWords::get(Words::lord));
  sides_.add(TextWords::get(Words::legion));
  sides_.onSelected = handler(this, &RebelsRewardPanel::onSide);
  sides_.select(PLAYERS);
  onHarmlessTap(takeBtn_, &RebelsRewardPanel::onTake);
  onHarmlessTap(find("own/btnTip"), &RebelsRewardPanel::onTip);
  listen(AppEvent::PROXY_REBELS_REWARD_UPDATE, &RebelsRewardPanel::updateUI);
  listen(AppEvent::PROXY_REBELS_REWARD_READY, &RebelsRewardPanel::refresh);
}

void RebelsRewardPanel::onShowHandler() {
  updateUI();
  refresh();
}

void RebelsRewardPanel::onHideHandler() {
  sides_.select(PLAYERS);
  leadsOn_ = true;
}

void RebelsRewardPanel::onSide() {
  side_ = sides_.selected() == PLAYERS ? RebelsRank::PLAYER : RebelsRank::LEGION;
  fillRows(find("svReward"), RebelsProxy::getRewardDataList(side_), &RewardTier::show);
  updateUI();
}

void RebelsRewardPanel::updateUI() {
  const auto& told = proxy<RebelsProxy>().getPreWeekInfo();
  for (const char* fact : {"own/rankTxt", "own/scoreTxt", "takeBtn"}) find(fact)->setVisible(told.has_value());
  if (!told) return;

  const RebelsPreWeekInfo& last = *told;
  bool playerWaits = last.playerRewardState == RebelsPreWeekInfo::READY;
  bool legionWaits = last.legionRewardState == RebelsPreWeekInfo::READY;
  sides_.setItemCount(PLAYERS, playerWaits);
  sides_.setItemCount(LEGIONS, legionWaits);

  // If only the legion's reward waits, its badge has brought the player here: he sees that side first.
  const bool leadsOn = std::exchange(leadsOn_, false);
  if (leadsOn && legionWaits && !playerWaits && sides_.select(LEGIONS)) return;  // selecting it has drawn all this

  const auto& result = side_ == RebelsRank::PLAYER ? last.playerRankInfos : last.legionRankInfos;
  bool isRanked = result && result->rank > 0;
  setText("own/rankTxt", isRanked ? std::to_string(result->rank) : TextWords::get(Words::notRanked));
  setText("own/scoreTxt", std::to_string(result ? RebelsProxy::getKillScoreByKillInfo(result->killInfos) : 0));

  int state = side_ == RebelsRank::PLAYER ? last.playerRewardState : last.legionRewardState;
  // 暂无奖励
  showClaim(takeBtn_, claimOf(state == RebelsPreWeekInfo::READY, state == RebelsPreWeekInfo::TAKEN), {.ahead = 401421});
}

void RebelsRewardPanel::onTip() {
  // 叛军退去后，可领取上次来袭的排名奖励
  UITip::show({{{TextWords::get(401420), ColorUtils::tipSize20, ColorUtils::commonColor::MiaoShu}}});
}
