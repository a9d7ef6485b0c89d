#include "server/modules/legion/legions.h"

void addLegionRules(World& world) {
  // One line for each file of rules.
  auto legions = std::make_shared<Legions>(world);
  addLegionDungeonRules(world, legions);
  addJoiningRules(world, legions);
  addMemberRules(world, legions);
  addHallRules(world, legions);
  addTogetherRules(world, legions);
  world.reportToLegion = [legions](Json news) { legions->report(std::move(news)); };
}
