// Features that a version may hide. This one hides only the ranking.
#pragma once

enum class FunctionShield {
  TALENT = 1,  // a tab of the player's information
  THIRD,       // the ranking of war books
  HONOUR       // a tab of the active buffs
};

struct FunctionShieldConfig {
  static constexpr bool isShield(FunctionShield function) { return function == FunctionShield::THIRD; }
};
