// A part is strengthened for silver. Quenching stones raise the chance of success.
#pragma once
#include "component/widget/question.h"
#include "framework/table.h"
#include "game/game_power_config.h"
#include "modules/gear/parts_strengthen/parts_panel.h"

class PartsIntensifyPanel final : public PartsPanel {
 public:
  static constexpr auto NAME = PartsStrengthenOpen::INTENSIFY;
  explicit PartsIntensifyPanel(const PanelPlace& place);
  void draw() override;

 private:
  void onHideHandler() override { stones_ = 0; }
  void updateStrengState(const PartsTried& tried);
  // Percent: the chance of success without stones, and what the player's VIP level adds to it.
  double baseRate() const;
  double vipBonus() const;
  Row costRow() const;
  RewardItem cost() const;
  static int ownedStones();
  void onAddBtnClicked();
  void onSubBtnClicked();
  std::optional<Offer> nextLevelOffer();
  void strengthen();

  int stones_ = 0;  // how many the player wants to use
  Node& intensifyBtn_ = find("intensifyBtn");
};
