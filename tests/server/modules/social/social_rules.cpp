#include "server/world.h"

void addChatRules(World& world);  // 14, 21, 25
void addMailRules(World& world);  // 16

void addSocialRules(World& world) {
  // A line for each.
  addChatRules(world);
  addMailRules(world);
}
