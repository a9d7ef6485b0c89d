#include "server/world.h"

void addChatRules(World& world);       // 14, 21, 25
void addMailRules(World& world);       // 16
void addFriendRules(World& world);     // 17
void addCommentRules(World& world);    // 42
void addRedPacketRules(World& world);  // 54
void addRankRules(World& world);       // 21

void addSocialRules(World& world) {
  // A line for each.
  addChatRules(world);
  addMailRules(world);
  addFriendRules(world);
  addCommentRules(world);
  addRedPacketRules(world);
  addRankRules(world);
}
