// New advisers for gold or silver, one or five at a time.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/won.h"

class ConsigliereRecruitsPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereRecruitsPanel";
  explicit ConsigliereRecruitsPanel(const PanelPlace& place);
  void onRecruitingResp(const RecruitAnswer& answer);
  void leave();  // advisers who are being called are shown wherever the player is

 private:
  struct Draw {
    Recruit kind{};
    int num = 0;
    bool operator==(const Draw&) const = default;
  };
  void updateView();
  void onShowHandler() override;
  void wire(Node& widget, const Draw& draw);
  void onDraw(const Draw& draw);
  void onCardDown(Recruit kind);
  void onCardUp(Recruit kind);
  void onCalled();
  Node& card(Recruit kind) { return find(kind == Recruit::GOLD ? "gold/card" : "silver/card"); }

  RecruitAnswer called_;
  ComingWon coming_;  // they are shown once they have been called
};
