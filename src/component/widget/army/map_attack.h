// An attack on the world map, from the map itself or from a report: what it needs, and then the screen where its team is
// chosen. What is missing is named or offered.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "platform/core/handler.h"

class MapAttack {
 public:
  static bool hasEnergyOrSay();
  // False while a lord's skill keeps the player's armies at home.
  static bool mayLeaveCityOrSay();
  // Before a resource point of this level, the player must have taken one of the level below.
  static bool isInReachOrSay(int resLevel);
  static bool isUnprotectedOrSay(const WorldTileInfo& tile);  // false while nobody can attack the resource point there

  static TeamOpen targetAt(const WorldTileInfo& tile);  // the city or the resource point there

  // Attacks another player's city, if there is energy for it. A player with a truce is asked first, since the attack
  // ends it. `onGo` is called when the screen has opened where the team is chosen.
  static void attackCity(const TeamOpen& target, const Handler<void()>& onGo = {});
  static void chooseTeam(const TeamOpen& target, const Handler<void()>& onGo = {});
};
