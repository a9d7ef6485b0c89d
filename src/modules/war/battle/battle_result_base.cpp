#include "modules/war/battle/battle_result_base.h"

#include "component/screen/node_utils.h"
#include "component/widget/ui_icon.h"
#include "framework/timer_manager.h"
#include "game/proxy/war/battle_proxy.h"

BattleResultBase::BattleResultBase(const PanelPlace& place) : BasicPanel(place) {
  onTap(exitBtn_, &BattleResultBase::onExitBattleTouch);
  onTap(replayBtn_, &BattleResultBase::onReplayReq);
}

void BattleResultBase::showReplayButton(const BattleReport& report, bool isAllowed) {
  battleId_ = report.battle.id;
  replayBtn_.setVisible(isAllowed && report.isWatched());  // the replay of a skipped fight would be skipped as well
  exitBtn_.setX(replayBtn_.isVisible() ? exitX_ : exitBtn_.parent()->width() / 2);
}

void BattleResultBase::showRewards(const std::vector<RewardItem>& rewards) {
  constexpr double gleamDelay = 1500;  // ms
  const auto slots = NodeUtils::showRow(rewardPanel_, "item", rewards.size());
  for (size_t i = 0; i < slots.size(); ++i) {
    UIIcon::on(slots[i]->find("icon"))
        .updateData(rewards[i], {.showName = true, .fullNum = true, .effectDelay = gleamDelay});
  }
}

// Under a guide, a tap closes the module at once. Otherwise the player first sees the button being pressed.
void BattleResultBase::onExitBattleTouch(const Tap& tap) {
  constexpr double pressTime = 40;  // ms
  if (tap.guide) {
    hideModule();
  } else {
    TimerManager::addOnce(pressTime, handler(this, &BattleResultBase::hideModule));
  }
}

void BattleResultBase::onReplayReq() { proxy<BattleProxy>().replay(battleId_); }
