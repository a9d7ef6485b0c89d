// How far the player has developed what makes him strong, measured against his level.
#pragma once
#include <string>

#include "framework/table.h"

class Strength {
 public:
  // The measures of FightvalueConfig, by their `type`. In percent, at most 100.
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
  static double percent(int measure);           // of one that isn't measured here: 0
  static std::string_view advice(Row measure);  // what can be done about it now
  static bool canRaiseScience();                // one that helps in fights, at the academy's present level

  struct Soldiers {
    int typeId = 0, num = 0, most = 0;  // most: that a whole team holds
    std::string name = {};
  };
  static constexpr auto barracks = "BarrackModule9";  // to ModuleJumpManager: where the main troops are recruited
  static Soldiers strongest();                        // that the barracks can train now; type 0 if they can't train any
};
