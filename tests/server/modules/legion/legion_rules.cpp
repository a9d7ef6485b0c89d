#include "server/modules/legion/legions.h"

void addLegionRules(World& world) {
  // One line for each file of rules.
  auto legions = std::make_shared<Legions>(world);
  addLegionDungeonRules(world, legions);  // module 27
  addJoiningRules(world, legions);        // module 22
  addMemberRules(world, legions);         // module 22
  addHallRules(world, legions);           // module 22
  addTogetherRules(world, legions);       // modules 22 and 59, and help with the city's buildings
  // The news that the legion's wars and the player's fights have left for it.
  world.afterEach.push_back([&world, legions] {
    for (const Json& one : std::exchange(world.data["legionNews"], Json::array())) legions->report(one);
  });
}
