// New advisers for gold or silver, one or five at a time.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/won.h"
#include "modules/gear/consigliere/consigliere_module.h"

class ConsigliereRecruitsPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereRecruitsPanel";
  explicit ConsigliereRecruitsPanel(const PanelPlace& place);
  void onRecruitingResp(const RecruitAnswer& answer);
  void leave();  // advisers who are being called are shown wherever the player is

 private:
  void updateView();
  void onShowHandler() override;
  std::optional<Offer> newAdvisers(const ConsigliereModule::Draw& draw) const;
  void onCardDown(Recruit kind);
  void onCalled();
  Node& card(Recruit kind) { return find(kind == Recruit::GOLD ? "gold/card" : "silver/card"); }

  RecruitAnswer called_;
  Reveal reveal_;    // the new advisers, while an effect calls them
  EffectTurn turn_;  // keeps other effects back meanwhile
};
