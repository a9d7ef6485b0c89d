#include "server/modules/legion/legions.h"

void addLegionRules(World& world) {
  // One line for each file of rules.
  auto legions = std::make_shared<Legions>(world);
  addLegionDungeonRules(world, legions);  // module 27
  addJoiningRules(world, legions);        // module 22
  addMemberRules(world, legions);         // module 22
  addHallRules(world, legions);           // module 22
  addTogetherRules(world, legions);       // modules 22 and 59, and help with the city's buildings
  world.reportToLegion = [legions](Json news) { legions->report(std::move(news)); };
}
