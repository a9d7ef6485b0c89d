#include "server/world.h"

void addRoleRules(World& world);  // 2
void addBagRules(World& world);   // 8, 9, 10
void addBuffRules(World& world);  // 9
void addGiftRules(World& world);  // 2
void addTaskRules(World& world);  // 19

void addPlayerRules(World& world) {
  // A line for each.
  addRoleRules(world);
  addBagRules(world);
  addBuffRules(world);
  addGiftRules(world);
  addTaskRules(world);
}
