#include "server/world.h"

void addChatRules(World& world);  // 14, 25
void addMailRules(World& world);  // 16
void addRankRules(World& world);  // 21

void addSocialRules(World& world) {
  // A line for each.
  addChatRules(world);
  addMailRules(world);
  addRankRules(world);
}
