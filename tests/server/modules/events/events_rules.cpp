#include "server/world.h"

void addForgingRules(World& world);    // 23
void addTimetableRules(World& world);  // 31

void addEventsRules(World& world) {
  // A line for each.
  addForgingRules(world);
  addTimetableRules(world);
}
