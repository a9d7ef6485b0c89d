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
  void leave() {
    reveal_.breakOff();
    turn_.end();
  }

 private:
  static constexpr int slots = 5;
  void onHideHandler() override { leave(); }
  void updatePrice();
  void light(int slot);
  void showButtons();
  std::optional<Offer> againOffer() const;
  void onBack() { hide(); }

  // The draw that the button repeats.
  Recruit kind_{};
  int num_ = 1;

  std::vector<Vec2> homes_;  // where the slots stand when there are several cards
  Reveal reveal_;            // who has been recruited, until all cards have appeared
  EffectTurn turn_;          // keeps other effects back while they are shown
  Node& buttons_ = find("buttons");
};
