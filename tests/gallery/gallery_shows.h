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
    for (Place& reel : reels_) {
      reel.root.getOrAttach<UIMoveNode>().setImages({"images/pullBarActivity/01.png", "images/pullBarActivity/02.png",
                                                     "images/pullBarActivity/03.png", "images/pullBarActivity/04.png"},
                                                    1.2f);
    }
    int color = 0;
    for (Place& symbol : symbols_) {
      ++color;
      UIOtherIcon::on(symbol.root).updateData({.color = color, .typeid_ = color, .num = (color - 1) * 40});
    }

    onGuardedTap(find("spinBtn"), &GalleryShowPanel::spin);
    onGuardedTap(find("warnBtn"), &GalleryShowPanel::warn);
    onGuardedTap(find("gotBtn"), &GalleryShowPanel::showGains);
    onGuardedTap(find("claimBtn"), &GalleryShowPanel::showClaim);
    onGuardedTap(find("energyBtn"), &GalleryShowPanel::offerEnergy);
    onGuardedTap(find("saleBtn"), &GalleryShowPanel::offerSale);
    onGuardedTap(find("rankBtn"), &GalleryShowPanel::showRankRewards);
  }

 private:
  struct Place {
    Node& root;
  };

  static std::vector<RewardItem> rewards(int count) {
    std::vector<RewardItem> all;
    for (int i = 0; i < count; ++i) all.push_back({GamePowerConfig::Item, 1034 + i % 3, 1 + i * i * 100});
    return all;
  }
  void spin() {
    constexpr int middleRow = 2, picture = 3, rounds = 4;
    float seconds = 1.2f;
    for (Place& reel : reels_) {
      seconds += 0.4f;
      const bool isMiddle = &reel == &reels_[1];
      reel.root.getOrAttach<UIMoveNode>().startMove(middleRow, picture, rounds, seconds,
                                                    isMiddle ? UIMoveNode::Up : UIMoveNode::Down);
    }
  }
  void warn() { playWarningAction(nullptr, 2); }
  void showGains() { UIGetProp::show(rewards(7)); }
  void showClaim() { UIShowReward::show(rewards(3), {.caption = "领取", .isReady = false}); }
  void offerEnergy() { UIBuyEnergy::show(); }
  void offerSale() {
    std::vector<SaleStep> steps;
    for (int i = 1; i <= 12; ++i) steps.push_back({.cost = 10 * i, .gain = 5});
    auto boughtToday = [] { return std::optional(3); };
    UIBuySaleCommand::show(steps, handler(boughtToday), handler(this, &GalleryShowPanel::buy));
  }
  bool buy(const SaleChoice& choice) {
    GameUi::current().showSysMessage(std::to_string(choice.count) + " / " + std::to_string(choice.cost));
    return true;
  }
  void showRankRewards() {
    constexpr int imperialWar = 27;
    auto& panel = module().getPanel<UIRankToRewardPanel>();
    panel.onTake = handler(&panel, [&panel] { panel.showClaim(Claim::TAKEN); });
    panel.showClaim(Claim::READY);
    module().show<UIRankToRewardPanel>(imperialWar);
  }

  std::vector<Place> reels_ = findNumbered<Place>("reel", 3);
  std::vector<Place> symbols_ = findNumbered<Place>("symbol", 5);
};
