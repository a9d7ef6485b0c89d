#include "component/widget/player/ui_guide_reward.h"

#include "component/screen/game_layer.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/player/role_proxy.h"

namespace {

constexpr auto kLayoutName = "UIGuideReward";
constexpr RewardItem kGift[] = {{GamePowerConfig::Item, 1001, 1},   // 开荒物资
                                {GamePowerConfig::Item, 1010, 1},   // 筑城物资
                                {GamePowerConfig::Item, 1019, 1},   // 练兵物资
                                {GamePowerConfig::Item, 4014, 3}};  // 寻访令

}  // namespace

UIGuideReward& UIGuideReward::open() {
  Node& layer = GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER);
  Node& stage = layer.addChild(makePopup(load(kLayoutName)));
  auto& reward = stage.child(kLayoutName)->getOrAttach<UIGuideReward>();
  reward.rewardBtn_.setVisible(true);
  return reward;
}

UIGuideReward::UIGuideReward(Node& layout) : BasicComponent(layout) {
  for (const RewardItem& item : kGift) {
    Node& icon = find("icon" + std::to_string(icons_.size() + 1));
    icons_.push_back(&icon);
    UIIcon::on(icon).updateData(item, {.showName = true, .isTouchable = false});
  }
  onTap(rewardBtn_, &UIGuideReward::onTake);
}

// The server knows whether the gift is still to be had.
void UIGuideReward::onTake() {
  proxy<RoleProxy>().askNewGift();
  getPanelRoot().parent()->removeFromParent();
}
