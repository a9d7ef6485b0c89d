#include "platform/core/clock.h"
#include "server/world.h"

void addLoginRules(World& world) {
  world.on(9999, [](const Json&) { return Json{{"rs", 0}}; });
  world.on(8888, [](const Json&) { return Json{{"serverTime", Clock::now()}}; });
  world.on(10000, [](const Json&) { return Json{{"rs", 0}, {"serverTime", Clock::now()}}; });
  world.on(30101, [](const Json& request) {
    return Json{{"rs", 0}, {"msgType", request["cacheInfo"]["msgType"]}};
  });
}
