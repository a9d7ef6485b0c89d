#include "server/world.h"

void addRoleRules(World& world);       // 2
void addBagRules(World& world);        // 8, 9, 10
void addBuffRules(World& world);       // 9
void addGiftRules(World& world);       // 2
void addTaskRules(World& world);       // 19
void addPromotionRules(World& world);  // 2
void addLearningRules(World& world);   // 12, 39
void addRealNameRules(World& world);   // 46

void addPlayerRules(World& world) {
  // A line for each.
  addRoleRules(world);
  addBagRules(world);
  addBuffRules(world);
  addGiftRules(world);
  addTaskRules(world);
  addPromotionRules(world);
  addLearningRules(world);
  addRealNameRules(world);
}
