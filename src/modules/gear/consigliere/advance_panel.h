// Six free advisers of one quality become one of the next. (AdvancedPanel is for the stars of one adviser.)
#pragma once
#include <array>
#include <set>

#include "component/screen/basic_panel.h"
#include "component/widget/trade/ui_pay_panel.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/winnings.h"
#include "platform/scene/button.h"

class AdvancePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "AdvancePanel";
  explicit AdvancePanel(const PanelPlace& place);
  void autoFill();  // puts a free adviser into each slot, whatever the player has chosen before
  // Ends the effects. If they haven't shown the new adviser yet, he appears on the screen that the player is on.
  void breakOffReveal();

 private:
  struct Slot {
    Node& root;
    Sprite& head = root.find("head");
    Node& plus = root.find("plus");
  };
  WinningsShown advanceSuccess(const AdvanceAnswer& answer);
  void onShowHandler() override;
  void onHideHandler() override;
  void onQuality(int quality);
  void showQuality();
  void onSlot(size_t slot);
  void onChosen(const std::vector<Id>& ids);
  void emptySlots();
  void refill();
  void setSlot(size_t slot, Id id);
  void updateButtons();

  struct Merge {
    int quality = 0;
    std::vector<Id> ids = {};  // of the six advisers; empty: all free ones of the quality are merged
    int64_t count = 1;         // how many new advisers the player gets
  };
  std::optional<Offer> mergeChosenOffer();
  std::optional<Offer> mergeAllOffer();
  void pay(const Merge& merge);
  std::optional<PayOffer> payOffer(const Merge& merge) const;
  void showNewAdviser();
  void closeResult();

  int quality_ = 1;        // of the advisers in the slots
  int newTypeId_ = 0;      // the kind of the adviser whom the last merge has brought
  Reveal reveal_;          // the new adviser, until he has appeared
  EffectTurn effectTurn_;  // keeps other effects back while he is shown

  // By slot: who is in it, and whether the player has left it empty. The page doesn't fill such a slot by itself.
  std::array<Id, ConsigliereProxy::MERGED> chosen_{};
  std::array<bool, ConsigliereProxy::MERGED> isLeftEmpty_{};
  std::set<Id> leftOut_;  // advisers whom the player has left out: the page puts none of them into a slot by itself

  std::vector<Slot> slots_ = findNumbered<Slot>("circle/slot", ConsigliereProxy::MERGED);
  Node& ready_ = find("circle/ready");  // a light, while all slots are filled
  Node& result_ = find("result");       // the new adviser, over the whole page
};
