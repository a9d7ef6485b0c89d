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
  void breakOffReveal();

 private:
  void updateView();
  void onShowHandler() override;
  std::optional<Offer> recruitAdvisersOffer(const ConsigliereModule::Draw& draw) const;
  void onCardDown(Recruit kind);
  void onCallEffectEnded();
  Node& card(Recruit kind) { return find(kind == Recruit::GOLD ? "gold/card" : "silver/card"); }

  RecruitAnswer recruitAnswer_;  // tells of the new advisers, who are shown after the effect that calls them
  Reveal reveal_;                // the same advisers, while the effect plays
  EffectTurn effectTurn_;        // keeps other effects back while this one plays
};
