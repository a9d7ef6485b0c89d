#include "component/widget/events/ui_rank_to_reward_panel.h"

UIRankToRewardPanel::UIRankToRewardPanel(const PanelPlace& place) : UIRankReward(place) {
  onTap(getBtn_, &UIRankToRewardPanel::onGet);
  showClaim(Claim::AHEAD);
}
