// Makes sure that the player sees what he has won: on the screen that shows it in its own way, or, if he has left that
// before the answer, wherever he is.
//
//   showWinnings(AppEvent::PROXY_PUB_OPEN, opened, opened.rewards);    in the model
//   listen(AppEvent::PROXY_PUB_OPEN, &PubDrawPanel::onDrawn);          in the panel
//   WinningsShown PubDrawPanel::onDrawn(const PubOpened& answer) { ... return WinningsShown::YES; }
//
// A panel that takes its time about it keeps the rewards in a Reveal meanwhile, so that he sees them even if he leaves.
#pragma once
#include <memory>

#include "framework/msg_center.h"
#include "game/answering.h"
#include "game/game_power_config.h"

inline std::vector<RewardItem> advisersWon(const std::vector<int>& typeIds) {
  std::vector<RewardItem> rewards;
  for (int typeId : typeIds)
    if (typeId > 0) rewards.push_back({GamePowerConfig::Counsellor, typeId, 1});
  return rewards;
}

// What a panel or module answers that was told of something won.
enum class WinningsShown : uint8_t { NO, YES };

// Calls a panel or module with the event, but only while `mayHear` says so. The call returns WinningsShown.
void hearOfWinnings(Owner& owner, const AnyEvent& event, const AnyHandler& call, const Handler<bool()>& mayHear);
void showWinningsAnywhere(const std::vector<RewardItem>& won);

// The rewards that a panel or an effect is showing bit by bit, or is about to show.
class Reveal : public Owner {
 public:
  Reveal();
  static std::shared_ptr<Reveal> of(const std::vector<RewardItem>& won);  // for an effect that waits for its turn

  void begin(const std::vector<RewardItem>& won) {
    breakOff();
    rewards_ = won;
  }
  void end() { rewards_.reset(); }  // the player has seen them
  // The player has left the panel. What he hasn't seen flies into the bag.
  void breakOff() {
    if (auto unseen = std::exchange(rewards_, {})) showWinningsAnywhere(*unseen);
  }

  const std::vector<RewardItem>& rewards() const { return *rewards_; }  // only while it is running
  bool isRunning() const { return rewards_.has_value(); }

 private:
  // The player leaves the game, not only the panel: the next login shows the rewards.
  void onPlayerLeaves();

  std::optional<std::vector<RewardItem>> rewards_;  // none: the reveal isn't running
};

// Offers a draw's answer to the screens. A prize is shown whatever the player has tapped since, a draw without one only
// if he hasn't moved on.
template <class P>
WinningsShown offerWinnings(const Event<P>& event, const std::type_identity_t<P>& drawn, bool hasWon) {
  auto offer = [&] { return MsgCenter::offer(event, drawn) ? WinningsShown::YES : WinningsShown::NO; };
  return hasWon ? showAnyway(offer) : offer();
}

template <class P>
void showWinnings(const Event<P>& event, const std::type_identity_t<P>& drawn, const std::vector<RewardItem>& won) {
  if (offerWinnings(event, drawn, !won.empty()) == WinningsShown::NO) showWinningsAnywhere(won);
}
