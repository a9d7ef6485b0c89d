// What the places of a ranking win, with the player's own reward to be taken.
//
//   auto& rewards = module().getPanel<UIRankToRewardPanel>();
//   rewards.onTake = handler(this, &X::takeReward);
//   module().show<UIRankToRewardPanel>(rankID);
//   rewards.setRewardBtnState(UIRankToRewardPanel::WAITS);     // again when the server has answered
#pragma once
#include "component/widget/events/ui_rank_panel.h"

class UIRankToRewardPanel : public UIRankReward {
 public:
  static constexpr auto NAME = "UIRankToRewardPanel";
  enum State { NONE, WAITS, TAKEN };
  static std::string textOf(int state);  // for the button that takes a reward
  explicit UIRankToRewardPanel(const PanelPlace& place);
  void setRewardBtnState(int state);
  Handler<void()> onTake;

 private:
  void onGet() { onTake(); }
  Button& getBtn = find("getBtn");
};
