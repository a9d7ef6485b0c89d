#include "platform/core/clock.h"
#include "server/world.h"

void addCityRules(World& world) {
  world.on(280015, [](const Json&) { return Json{{"rs", 0}, {"serverTime", Clock::now()}}; });
}
