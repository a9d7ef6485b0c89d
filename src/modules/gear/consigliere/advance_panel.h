// Six free advisers of one quality become one of the next. (AdvancedPanel is for the stars of one adviser.)
#pragma once
#include <array>
#include <set>

#include "component/screen/basic_panel.h"
#include "component/widget/trade/ui_pay_panel.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/won.h"
#include "platform/scene/button.h"

class AdvancePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "AdvancePanel";
  explicit AdvancePanel(const PanelPlace& place);
  void fill();   // chooses advisers for all places by itself
  void leave();  // a new adviser who hasn't appeared yet is shown wherever the player is

 private:
  struct Slot {
    Node& root;
    Sprite& head = root.find("head");
    Node& plus = root.find("plus");
  };
  Won advanceSuccess(const AdvanceAnswer& answer);
  void onShowHandler() override;
  void onHideHandler() override;
  void onQuality(int quality);
  void showQuality();
  void onSlot(size_t slot);
  void onChosen(const std::vector<Id>& ids);
  void empty();
  void refill();
  void put(size_t slot, Id id);
  void showReady();

  struct Merge {
    int quality = 0;
    std::vector<Id> ids = {};  // none: all that are free
    int64_t times = 1;
  };
  std::optional<Offer> mergeChosen();
  std::optional<Offer> mergeAll();
  void pay(const Merge& merge);
  std::optional<PayOffer> payment(const Merge& merge) const;
  void reveal();
  void onResult();

  int quality_ = 1, newTypeId_ = 0;
  Reveal reveal_;    // the new adviser, until he has appeared
  EffectTurn turn_;  // keeps other effects back while he is shown
  std::array<Id, ConsigliereProxy::MERGED> chosen_{};
  std::array<bool, ConsigliereProxy::MERGED> isLeftEmpty_{};  // by the player
  std::set<Id> spared_;                                       // whom he has left out
  std::vector<Slot> slots_ = each<Slot>("circle/slot", ConsigliereProxy::MERGED);
  Node& ready_ = find("circle/ready");
  Node& result_ = find("result");
};
