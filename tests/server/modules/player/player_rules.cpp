#include "server/world.h"

void addRoleRules(World& world);       // module 2
void addBagRules(World& world);        // modules 8, 9, 10
void addBuffRules(World& world);       // module 9
void addGiftRules(World& world);       // module 2
void addHonourRules(World& world);     // module 2
void addTaskRules(World& world);       // module 19
void addPromotionRules(World& world);  // module 2
void addLearningRules(World& world);   // modules 12, 39
void addRealNameRules(World& world);   // module 46
void addPictureRules(World& world);    // module 14

void addPlayerRules(World& world) {
  // One line for each file of rules.
  addRoleRules(world);
  addBagRules(world);
  addBuffRules(world);
  addGiftRules(world);
  addHonourRules(world);
  addTaskRules(world);
  addPromotionRules(world);
  addLearningRules(world);
  addRealNameRules(world);
  addPictureRules(world);
}
