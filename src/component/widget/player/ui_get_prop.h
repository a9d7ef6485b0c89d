// What the player has got, in a frame of light.
//
//   UIGetProp::show(rewards);                            // goes with the next tap; more rewards join those that are read
//   UIShowReward::show(rewards, {"领取", canClaim, handler(this, &X::claim)});
#pragma once
#include <vector>

#include "component/widget/tip_popup.h"
#include "game/game_power_config.h"

class UIGetProp : public TipPopup {
 public:
  // Without rewards no box opens.
  static void show(const std::vector<RewardItem>& rewards, const Handler<void()>& onClosed = {});
  explicit UIGetProp(Node& layout);

 private:
  void onClose() override;
  void setTapSafe(bool on);
  std::vector<RewardItem> rewards_;
  std::vector<Handler<void()>> onClosed_;
};

// Rewards that can be claimed with its button.
class UIShowReward : public TipPopup {
 public:
  struct Button {
    std::string caption;
    bool isReady = true;  // a grey one can be pressed, too, to hear why not
    Handler<void()> onTap = {};
    std::string title = {};  // of the popup, if not the usual one
  };
  static void show(const std::vector<RewardItem>& rewards, const Button& button);
  explicit UIShowReward(Node& layout);

 private:
  void onButton();
  Handler<void()> onTap_;
};
