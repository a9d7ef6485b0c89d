#include "server/world.h"

void addChatRules(World& world);       // modules 14, 21, 25
void addMailRules(World& world);       // module 16
void addFriendRules(World& world);     // module 17
void addCommentRules(World& world);    // module 42
void addNewsRules(World& world);       // module 25
void addRedPacketRules(World& world);  // module 54
void addRankRules(World& world);       // module 21

void addSocialRules(World& world) {
  // One line for each file of rules.
  addChatRules(world);
  addMailRules(world);
  addFriendRules(world);
  addCommentRules(world);
  addNewsRules(world);
  addRedPacketRules(world);
  addRankRules(world);
}
