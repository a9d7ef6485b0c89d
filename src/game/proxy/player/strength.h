// How far the player has developed what makes him strong, measured against his level.
#pragma once
#include <string>

#include "framework/table.h"

class Strength {
 public:
  // The measures of FightvalueConfig, by their `type`.
  enum Measure {
    COMMAND = 1,
    SKILLS = 2,
    PARTS_QUALITY = 5,
    PARTS_STRENGTH = 6,
    PARTS_REMOULD = 7,
    SCIENCE = 8,
    MAIN_TROOPS = 9,
    PROSPERITY = 11
  };
  static double percent(int measure);           // at most 100; 0 for a type that isn't listed above
  static std::string_view advice(Row measure);  // a text that says what the player can do about it now
  // Whether the academy's level allows to raise a science that helps in fights.
  static bool canRaiseScience();

  struct Soldiers {
    int typeId = 0;
    int num = 0;   // how many the player has
    int most = 0;  // how many of them a full team holds
    std::string name = {};
  };
  static constexpr auto barracks = "BarrackModule9";  // for ModuleJumpManager: where the main troops are recruited
  // The strongest soldiers that the barracks can train now; their type is 0 if they can't train any.
  static Soldiers strongestSoldiers();
};
