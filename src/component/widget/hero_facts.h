// What the hero screens write of a hero in the same words.
#pragma once
#include <string>

#include "framework/table.h"

struct HeroFacts {
  // Of HeroProxy::getHeroAllAttr: "981" for life and attack, "15.5%" for the rates. What is gained is rounded shorter.
  static std::string attribute(int slot, double value);
  static std::string gain(int slot, double value, int digits = 2);
  static std::string talent(int heroId);
  // A row of StrategicsLvConfig: what the war art does under the player's command.
  static std::string strategics(const Row& level);
};
