// What the player has won is seen: by the screen that shows it in its own way, or, if he has left that before the answer,
// where he is.
//
//   showWon(AppEvent::PROXY_PUB_OPEN, opened, opened.rewards);            in the model
//   listenToWon(AppEvent::PROXY_PUB_OPEN, &PubDrawPanel::onDrawn);        in the panel, true when it shows it
//
// A panel that was left before its own show had come to it hands it on to showWonHere.
#pragma once
#include "framework/msg_center.h"
#include "game/game_ui.h"

inline std::vector<RewardItem> advisersWon(const std::vector<int>& typeIds) {
  std::vector<RewardItem> rewards;
  for (int typeId : typeIds)
    if (typeId > 0) rewards.push_back({GamePowerConfig::Counsellor, typeId, 1});
  return rewards;
}
void showWonHere(const std::vector<RewardItem>& won);

template <class P>
void showWon(const Event<P>& event, const std::type_identity_t<P>& drawn, const std::vector<RewardItem>& won) {
  if (!MsgCenter::offer(event, drawn)) showWonHere(won);
}
