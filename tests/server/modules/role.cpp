#include "server/world.h"

void addRoleRules(World& world) {
  world.on(20000, [&world](const Json&) { return world.data["snapshot"]; });
  world.on(20301, [&world](const Json&) {
    world.data["snapshot"]["actorInfo"]["newGift"] = 1;
    return Json{{"rs", 0}};
  });
}
