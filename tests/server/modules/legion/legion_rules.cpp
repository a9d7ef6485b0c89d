#include "server/modules/legion/legions.h"

void addLegionRules(World& world) {
  // One line for each file of rules.
  auto legions = world.shared.of<std::shared_ptr<Legions>>() = std::make_shared<Legions>(world);
  addLegionDungeonRules(world, legions);
  addJoiningRules(world, legions);
  addMemberRules(world, legions);
  addHallRules(world, legions);
  addTogetherRules(world, legions);
}
