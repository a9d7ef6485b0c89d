// What the places of a ranking win, with the player's own reward to be taken.
//
//   auto& rewards = module().getPanel<UIRankToRewardPanel>();
//   rewards.onTake = handler(this, &X::takeReward);
//   module().show<UIRankToRewardPanel>(rankID);
//   rewards.showClaim(Claim::READY);                           // again when the server has answered
#pragma once
#include "component/widget/claim_button.h"
#include "component/widget/events/ui_rank_panel.h"

class UIRankToRewardPanel : public UIRankReward {
 public:
  static constexpr auto NAME = "UIRankToRewardPanel";
  static constexpr ClaimTexts claimTexts{.ready = 230144};  // 领取奖励
  explicit UIRankToRewardPanel(const PanelPlace& place);
  void showClaim(Claim claim) { ::showClaim(getBtn_, claim, claimTexts); }
  Handler<void()> onTake;

 private:
  void onGet() { onTake(); }
  Button& getBtn_ = find("getBtn");
};
