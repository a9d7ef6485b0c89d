// Makes sure that the player sees what he has won: on the screen that shows it in its own way, or, if he has left that
// before the answer, wherever he is.
//
//   showWon(AppEvent::PROXY_PUB_OPEN, opened, opened.rewards);            in the model
//   listen(AppEvent::PROXY_PUB_OPEN, &PubDrawPanel::onDrawn);             in the panel
//   Won PubDrawPanel::onDrawn(const PubOpened& answer) { ... return Won::SHOWN; }
//
// A panel whose show takes time keeps the prize in a ComingWon meanwhile, so that he sees it even if he leaves early.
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

enum class Won : uint8_t { NOT_SHOWN, SHOWN };  // by the panel or module that was told of it

// Calls a panel or module with the event, but only while `hears` says so. The call returns Won.
void hearWon(Owner& owner, const AnyEvent& event, const AnyHandler& call, const Handler<bool()>& hears);
void showWonHere(const std::vector<RewardItem>& won);

// What a panel or an effect is about to show.
class ComingWon : public Owner {
 public:
  ComingWon();
  static std::shared_ptr<ComingWon> of(const std::vector<RewardItem>& won);  // for an effect that waits for its turn
  void begin(const std::vector<RewardItem>& won) {
    fly();
    won_ = won;
  }
  void end() { won_.reset(); }  // the player has seen it
  void fly() {                  // the panel was left
    if (auto unseen = std::exchange(won_, {})) showWonHere(*unseen);
  }
  const std::vector<RewardItem>& won() const { return *won_; }  // only while it is open
  bool isOpen() const { return won_.has_value(); }

 private:
  void onBackground();
  std::optional<std::vector<RewardItem>> won_;
};

// Offers a draw's answer to the screens; true if one has shown it. A prize is shown whatever the player has tapped
// since, a draw without one only if he hasn't gone on.
template <class P>
bool offerWon(const Event<P>& event, const std::type_identity_t<P>& drawn, bool hasWon) {
  std::optional<Answering> always;
  if (hasWon) always.emplace(std::nullopt);
  return MsgCenter::offer(event, drawn);
}

template <class P>
void showWon(const Event<P>& event, const std::type_identity_t<P>& drawn, const std::vector<RewardItem>& won) {
  if (!offerWon(event, drawn, !won.empty())) showWonHere(won);
}
