#include "server/world.h"

void addMailRules(World& world);  // 16

void addSocialRules(World& world) { addMailRules(world); }
