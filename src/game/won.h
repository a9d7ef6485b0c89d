// What the player has won is seen: by the screen that shows it in its own way, or, if he has left that before the answer,
// where he is.
//
//   showWon(AppEvent::PROXY_PUB_OPEN, opened, opened.rewards);            in the model
//   listenToWon(AppEvent::PROXY_PUB_OPEN, &PubDrawPanel::onDrawn);        in the panel, true when it shows it
#pragma once
#include "framework/msg_center.h"
#include "game/game_ui.h"

inline void flyWon(const std::vector<RewardItem>& won) {  // into the bag
  if (won.empty()) return;
  bool areAdvisers = won[0].power == GamePowerConfig::Counsellor;  // who don't rise out of nothing
  GameUi::current().playAnimation(
      {.type = areAdvisers ? GainAnimation::GetGoodsEffect : GainAnimation::BagFreshFly, .rewards = won});
}

template <class P>
void showWon(const Event<P>& event, const std::type_identity_t<P>& drawn, const std::vector<RewardItem>& won) {
  if (!MsgCenter::isTaken(event, drawn)) flyWon(won);
}
