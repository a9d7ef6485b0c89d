// New advisers for gold or silver, one or five at a time.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/winnings.h"
#include "modules/gear/consigliere/consigliere_module.h"

class ConsigliereRecruitsPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereRecruitsPanel";
  explicit ConsigliereRecruitsPanel(const PanelPlace& place);
  void onRecruitingResp(const RecruitAnswer& answer);
  // Ends the effect that calls new advisers. They appear on the screen that the player is on.
  void leave();

 private:
  void updateView();
  void onShowHandler() override;
  std::optional<Offer> newAdvisersOffer(const ConsigliereModule::Draw& draw) const;
  void onCardDown(Recruit kind);
  void onCalled();
  Node& card(Recruit kind) { return find(kind == Recruit::GOLD ? "gold/card" : "silver/card"); }

  RecruitAnswer called_;  // the new advisers, whom an effect calls before they are shown
  Reveal reveal_;         // the same ones, while it plays
  EffectTurn turn_;       // keeps other effects back meanwhile
};
