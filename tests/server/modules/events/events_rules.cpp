#include "server/world.h"

void addTimetableRules(World& world);  // 31

void addEventsRules(World& world) {
  // A line for each.
  addTimetableRules(world);
}
