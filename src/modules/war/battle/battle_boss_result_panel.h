// What an attack on the world boss has done to him, and what it has brought.
#pragma once
#include "modules/war/battle/battle_result_base.h"

class BattleBossResultPanel final : public BattleResultBase {
 public:
  static constexpr auto NAME = "BattleBossResultPanel";
  explicit BattleBossResultPanel(const PanelPlace& place) : BattleResultBase(place) {}
  void setSubject(const BattleReport& report);

 private:
  void playEffects();

  Node& mainPanel_ = find("mainPanel");
  Text& labHurt_ = find("mainPanel/labHurt");
  Text& labHurtNum_ = find("mainPanel/labHurtNum");
  std::weak_ptr<Node> glow_, title_;
};
