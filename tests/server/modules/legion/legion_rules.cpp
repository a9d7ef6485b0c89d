#include "server/modules/legion/legions.h"

void addLegionRules(World& world) {
  // A line for each.
  auto legions = std::make_shared<Legions>(world);
  addLegionDungeonRules(world, legions);  // 27
  addJoiningRules(world, legions);        // 22
  addMemberRules(world, legions);         // 22
  addHallRules(world, legions);           // 22
  addTogetherRules(world, legions);       // 22, 59 and help with the city's buildings
}
