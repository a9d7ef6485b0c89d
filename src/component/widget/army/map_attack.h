// An attack on the world map, from the map itself or from a report: what it needs, and then the screen where its team is
// chosen. What is missing is told or offered.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "platform/core/handler.h"

class MapAttack {
 public:
  static bool hasEnergyOrSay();
  static bool mayLeaveCityOrSay();           // no lord's skill keeps the armies at home
  static bool isInReachOrSay(int resLevel);  // resource points: the player must have taken one of the level below

  // Attacks another player's city, if there is energy for it. A player with a truce is asked first, since the attack
  // ends it. `onGo`: the team's screen is open.
  static void attackCity(const TeamOpen& target, const Handler<void()>& onGo = {});
  static void go(const TeamOpen& target, const Handler<void()>& onGo = {});
};
