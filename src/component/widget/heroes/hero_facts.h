// What the hero screens write of a hero in the same words.
#pragma once
#include <string>

#include "component/widget/fact_line.h"
#include "framework/table.h"
#include "game/proxy/heroes/hero_proxy.h"

struct HeroFacts {
  // Writes the value that HeroProxy::Attrs has at `slot`: "981" for life and attack, "15.5%" for the rates.
  static std::string attribute(int slot, double value);
  static void showAttributes(std::vector<FactLine>& lines, const HeroProxy::Attrs& all);
  // Writes what such a value gains: "+981", "+15.5%". Rates are rounded to `digits` behind the point.
  static std::string gain(int slot, double value, int digits = 2);
  static std::string talent(int heroId);
  static std::string comesFrom(int heroId);   // how he is won
  static std::string piecesFrom(int heroId);  // where his pieces are won; empty: the table doesn't say
  // A row of StrategicsLvConfig: what the war art does under the player's command.
  static std::string strategics(const Row& level);
};
