// What the player has got, in a frame of light.
//
//   UIGetProp::show(rewards);  // closes at the next tap. What is won while it is open is added to it
//   UIShowReward::show(rewards, handler(this, &X::takeButton, chest));
#pragma once
#include <vector>

#include "component/widget/tip_popup.h"
#include "game/effect_turn.h"
#include "game/game_power_config.h"
#include "game/winnings.h"

class UIGetProp : public TipPopup {
 public:
  // Without rewards no box opens.
  static void show(const std::vector<RewardItem>& rewards, const Handler<void()>& onClosed = {});
  explicit UIGetProp(Node& layout);

 private:
  void onClose() override;
  void onSeen();
  void setTapHarmless(bool on);
  void keepEffectsBack();
  std::vector<RewardItem> rewards_;
  std::vector<Handler<void()>> onClosed_;
  // If the player leaves the game before he has seen the rewards, he is told at his next login.
  Reveal reveal_;
  // While he reads them, a level-up's effect waits: this box would cover it.
  EffectTurn effectTurn_;
};

// Rewards that can be claimed with its button. The caller's function is asked each second what the button is to be by
// now: a payment may earn the rewards, or a new day take them back.
class UIShowReward : public TipPopup {
 public:
  struct Button {
    std::string caption;
    bool isReady = true;  // false: it is grey, and `onTap` says why
    Handler<void()> onTap = {};
    std::string title = {};  // of the popup, if not the usual one
  };
  static void show(const std::vector<RewardItem>& rewards, const Handler<Button()>& button);
  static void show(const std::vector<RewardItem>& rewards, const Button& button);  // for one that never changes
  explicit UIShowReward(Node& layout);

 private:
  void update() override;
  void onButton();
  Handler<Button()> button_;
};
