// What strengthens the player's team against the world boss, bought level by level.
#pragma once
#include "component/widget/question.h"
#include "component/widget/war/inspire_row.h"
#include "modules/war/world_boss/world_boss_module.h"

class InspirePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "InspirePanel";
  explicit InspirePanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawLine(InspireRow& line, const Row& inspire);
  int levelOf(int inspireId) const;
  std::optional<Offer> nextLevelOffer(int inspireId) const;
  void updateView();  // after a level was bought
  void onBossGone() { hide(); }
};
