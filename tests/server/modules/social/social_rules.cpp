#include "server/world.h"

void addChatRules(World& world);
void addMailRules(World& world);
void addFriendRules(World& world);
void addCommentRules(World& world);
void addNewsRules(World& world);
void addRedPacketRules(World& world);

void addSocialRules(World& world) {
  // One line for each file of rules.
  addChatRules(world);
  addMailRules(world);
  addFriendRules(world);
  addCommentRules(world);
  addNewsRules(world);
  addRedPacketRules(world);
}
