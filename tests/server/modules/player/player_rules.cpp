#include "server/world.h"

void addRoleRules(World& world);
void addBagRules(World& world);
void addBuffRules(World& world);
void addGiftRules(World& world);
void addHonourRules(World& world);
void addTaskRules(World& world);
void addPromotionRules(World& world);
void addLearningRules(World& world);
void addRealNameRules(World& world);
void addPictureRules(World& world);
void addRankRules(World& world);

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
  addRankRules(world);
}
