// Who has been recruited, card by card, and a button to recruit as many again.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/winnings.h"

class ConsigliereRewardPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereRewardPanel";
  explicit ConsigliereRewardPanel(const PanelPlace& place);
  void setSubject(const RecruitAnswer& answer);
  void breakOffReveal() {  // those whom the player hasn't seen yet appear on the screen that he is on
    reveal_.breakOff();
    effectTurn_.end();
  }

 private:
  static constexpr int slots = 5;
  void onHideHandler() override { breakOffReveal(); }
  void updatePrice();
  void playLight(int slot);
  void showButtons();
  std::optional<Offer> recruitAgainOffer() const;
  void onBack() { hide(); }

  // The draw that the button repeats.
  Recruit kind_{};
  int num_ = 1;  // how many advisers: 1 or 5

  std::vector<Vec2> slotHomes_;  // where the slots stand when there are several cards
  Reveal reveal_;                // who has been recruited, until all cards have appeared
  EffectTurn effectTurn_;        // keeps other effects back while they are shown
  Node& buttons_ = find("buttons");
};
