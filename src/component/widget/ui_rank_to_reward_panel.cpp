#include "component/widget/ui_rank_to_reward_panel.h"

#include "component/screen/node_utils.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "platform/scene/list_view.h"

UIRankToRewardPanel::UIRankToRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1325));
  onTap(getBtn, &UIRankToRewardPanel::onGet);
  setRewardBtnState(NONE);
}

void UIRankToRewardPanel::onShow(int rankID) {
  rows(find("list"), ConfigDataManager::filter(ConfigData::CRankingRewardConfig, {{"rankingreward", rankID}}),
       &UIRankToRewardPanel::drawTier);
}

void UIRankToRewardPanel::setRewardBtnState(int state) {
  getBtn.setText(TextWords::get(state == WAITS ? 230144 : state == TAKEN ? 230143 : 18003));
  NodeUtils::setEnable(getBtn, state == WAITS);
}
