// What moves by itself: reels, warnings, popups with rewards.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/events/ui_move_node.h"
#include "component/widget/events/ui_other_icon.h"
#include "component/widget/events/ui_rank_to_reward_panel.h"
#include "component/widget/player/ui_command.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/trade/ui_buy_sale_command.h"

class GalleryShowPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryShowPanel";
  explicit GalleryShowPanel(const PanelPlace& place) : BasicPanel(place) {
    for (Reel& reel : reels_) {
      reel.root.getOrAttach<UIMoveNode>().setImages({"images/pullBarActivity/01.png", "images/pullBarActivity/02.png",
                                                     "images/pullBarActivity/03.png", "images/pullBarActivity/04.png"},
                                                    1.2f);
    }
    int place_ = 0;
    for (Reel& symbol : symbols_) {
      ++place_;
      UIOtherIcon::on(symbol.root).updateData({.color = place_, .typeid_ = place_, .num = (place_ - 1) * 40});
    }
    onGuardedTap(find("spinBtn"), &GalleryShowPanel::onSpin);
    onGuardedTap(find("warnBtn"), &GalleryShowPanel::onWarn);
    onGuardedTap(find("gotBtn"), &GalleryShowPanel::onGot);
    onGuardedTap(find("claimBtn"), &GalleryShowPanel::onClaim);
    onGuardedTap(find("energyBtn"), &GalleryShowPanel::onEnergy);
    onGuardedTap(find("saleBtn"), &GalleryShowPanel::onSale);
    onGuardedTap(find("rankBtn"), &GalleryShowPanel::onRanks);
  }

 private:
  struct Reel {
    Node& root;
  };
  std::vector<RewardItem> rewards(int count) const {
    std::vector<RewardItem> all;
    for (int i = 0; i < count; ++i) all.push_back({GamePowerConfig::Item, 1034 + i % 3, 1 + i * i * 100});
    return all;
  }
  void onSpin() {
    float seconds = 1.2f;
    for (Reel& reel : reels_) {
      seconds += 0.4f;
      auto way = &reel == &reels_[1] ? UIMoveNode::Up : UIMoveNode::Down;
      reel.root.getOrAttach<UIMoveNode>().startMove(2, 3, 4, seconds, way);
    }
  }
  void onWarn() { playWarningAction(nullptr, 2); }
  void onGot() { UIGetProp::show(rewards(7)); }
  void onClaim() { UIShowReward::show(rewards(3), {"领取", false}); }
  void onEnergy() { UIBuyEnergy::show(); }
  void onSale() {
    std::vector<SaleStep> steps;
    for (int i = 1; i <= 12; ++i) steps.push_back({10 * i, 5});
    UIBuySaleCommand::show(steps, handler([] { return std::optional(3); }), handler(this, &GalleryShowPanel::onBought));
  }
  void onRanks() {
    constexpr int imperialWar = 27;
    auto& rewards = module().getPanel<UIRankToRewardPanel>();
    rewards.onTake = handler(&rewards, [&rewards] { rewards.showClaim(Claim::TAKEN); });
    rewards.showClaim(Claim::READY);
    module().show<UIRankToRewardPanel>(imperialWar);
  }
  bool onBought(const SaleChoice& choice) {
    GameUi::current().showSysMessage(std::to_string(choice.count) + " / " + std::to_string(choice.cost));
    return true;
  }
  std::vector<Reel> reels_ = findNumbered<Reel>("reel", 3);
  std::vector<Reel> symbols_ = findNumbered<Reel>("symbol", 5);
};
