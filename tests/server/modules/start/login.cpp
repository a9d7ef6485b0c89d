#include "game/sdk_manager.h"
#include "platform/core/clock.h"
#include "server/world.h"

void addLoginRules(World& world) {
  world.on(9999, [](const Json& request) {
    uint32_t sign = SDKManager::getAccountSign(request["account"], request["areId"]);
    constexpr int wrongSign = -4;
    return Json{{"rs", request["sign"] == std::to_string(sign) ? 0 : wrongSign}};
  });
  world.on(8888, [](const Json&) { return Json{{"serverTime", Clock::now()}}; });
  world.on(10000, [](const Json&) { return Json{{"rs", 0}, {"serverTime", Clock::now()}}; });
  world.on(30101, [](const Json& request) { return Json{{"rs", 0}, {"msgType", request["cacheInfo"]["msgType"]}}; });
  world.on(460001, [](const Json&) { return Json{{"rs", 0}, {"info", {{"state", 0}}}}; });  // no real names asked for
}
