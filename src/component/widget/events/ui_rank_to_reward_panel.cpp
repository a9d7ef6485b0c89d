#include "component/widget/events/ui_rank_to_reward_panel.h"

#include "component/screen/node_utils.h"
#include "game/text_words.h"

UIRankToRewardPanel::UIRankToRewardPanel(const PanelPlace& place) : UIRankReward(place) {
  onTap(getBtn, &UIRankToRewardPanel::onGet);
  setRewardBtnState(NONE);
}

std::string UIRankToRewardPanel::textOf(int state) {
  return TextWords::get(state == WAITS ? 230144 : state == TAKEN ? 230143 : 18003);
}
void UIRankToRewardPanel::setRewardBtnState(int state) {
  getBtn.setText(textOf(state));
  NodeUtils::setEnable(getBtn, state == WAITS);
}
