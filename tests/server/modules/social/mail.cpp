#include "server/world.h"

void addMailRules(World& world) {
  world.on(160002, [](const Json&) { return Json{{"rs", 0}, {"num", 0}}; });  // no new mail
}
