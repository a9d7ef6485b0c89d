#include "server/modules/legion/legions.h"

void addLegionRules(World& world) {
  // A line for each.
  auto legions = std::make_shared<Legions>(world);
  addLegionDungeonRules(world, legions);  // 27
  addJoiningRules(world, legions);        // 22
  addMemberRules(world, legions);         // 22
  addHallRules(world, legions);           // 22
  addTogetherRules(world, legions);       // 22, 59 and help with the city's buildings
  // What its wars and the player's fights have to tell.
  world.afterEach.push_back([&world, legions] {
    for (const Json& one : std::exchange(world.data["legionNews"], Json::array())) legions->report(one);
  });
}
