// Features that are hidden in this version.
#pragma once

enum class FunctionShield {
  TALENT = 1,  // a tab of the player's information
  THIRD,       // type 12 in the list of rankings
  HONOUR       // a tab of the active buffs
};

struct FunctionShieldConfig {
  static constexpr bool isShield(FunctionShield function) { return function == FunctionShield::THIRD; }
};
