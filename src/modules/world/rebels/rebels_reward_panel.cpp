#include "modules/world/rebels/rebels_reward_panel.h"

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_tip.h"
#include "game/text_words.h"
#include "game/words.h"

RebelsRewardPanel::RebelsRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  tabs_.add(TextWords::get(Words::lord));
  tabs_.add(TextWords::get(Words::legion));
  tabs_.onSelected = handler(this, &RebelsRewardPanel::onTabSelected);
  tabs_.select(PLAYERS);
  onTap(takeBtn_, &RebelsRewardPanel::onTake);
  onTap(find("own/btnTip"), &RebelsRewardPanel::onTip);
  listen(AppEvent::PROXY_REBELS_REWARD_UPDATE, &RebelsRewardPanel::updateUI);
  listen(AppEvent::PROXY_REBELS_REWARD_READY, &RebelsRewardPanel::askLastRaid);
}

void RebelsRewardPanel::onShowHandler() {
  updateUI();
  askLastRaid();
}

void RebelsRewardPanel::onHideHandler() {
  tabs_.select(PLAYERS);
  mayChangeTab_ = true;
}

void RebelsRewardPanel::onTabSelected() {
  fillRows(find("svReward"), RebelsProxy::getRewardDataList(shownRanking()), &RewardTier::show);
  updateUI();
}

void RebelsRewardPanel::updateUI() {
  const auto& lastRaid = proxy<RebelsProxy>().getPreWeekInfo();
  for (const char* fact : {"own/rankTxt", "own/scoreTxt", "takeBtn"}) find(fact)->setVisible(lastRaid.has_value());
  if (!lastRaid) return;

  bool playerWaits = lastRaid->playerRewardState == RebelsPreWeekInfo::READY;
  bool legionWaits = lastRaid->legionRewardState == RebelsPreWeekInfo::READY;
  tabs_.setItemCount(PLAYERS, playerWaits);
  tabs_.setItemCount(LEGIONS, legionWaits);

  // If only the legion's reward waits, its badge has brought the player here: he sees the legion's tab first.
  const bool opensLegionTab = mayChangeTab_ && legionWaits && !playerWaits;
  mayChangeTab_ = false;
  const bool hasTabChanged = opensLegionTab && tabs_.select(LEGIONS);
  if (hasTabChanged) return;  // selecting the tab has drawn it

  const auto& result = shownRanking() == RebelsRank::PLAYER ? lastRaid->playerRankInfos : lastRaid->legionRankInfos;
  setText("own/rankTxt", ComponentUtils::placeText(result ? result->rank : 0));
  setText("own/scoreTxt", std::to_string(result ? RebelsProxy::getKillScoreByKillInfo(result->killInfos) : 0));

  int state = shownRanking() == RebelsRank::PLAYER ? lastRaid->playerRewardState : lastRaid->legionRewardState;
  // 暂无奖励
  showClaim(takeBtn_, claimOf(state == RebelsPreWeekInfo::READY, state == RebelsPreWeekInfo::TAKEN), {.ahead = 401421});
}

// 叛军退去后，可领取上次来袭的排名奖励
void RebelsRewardPanel::onTip() { UITip::showTexts(401420, 401420, Words::notice); }
