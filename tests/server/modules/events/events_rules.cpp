#include "server/world.h"

void addRedBagRules(World& world);     // 23
void addForgingRules(World& world);    // 23
void addExamRules(World& world);       // 37
void addLotteryRules(World& world);    // 23
void addDiceRules(World& world);       // 57
void addFeastRules(World& world);      // 23
void addTimetableRules(World& world);  // 31

void addEventsRules(World& world) {
  // A line for each.
  addRedBagRules(world);
  addForgingRules(world);
  addExamRules(world);
  addLotteryRules(world);
  addDiceRules(world);
  addFeastRules(world);
  addTimetableRules(world);
}
