// What share of the men a fight is expected to cost. They are lost, or wounded and can be healed.
//
//   FightLoss loss = FightLoss::of(BattleType::world, subType);
//   lossTxt.setText(loss.text());                                   // 12.5%
#pragma once
#include <string>

struct FightLoss {
  double percent = 0;
  bool areWounded = false;

  static FightLoss of(int fightType, int subType = 0);
  // By a table's columns, in 1/10000. `change`: percent that the world map adds.
  static FightLoss ofColumns(int lostShow, int repairShow, double change = 0);
  std::string label() const;
  std::string text() const;
};
