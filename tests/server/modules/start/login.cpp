// How a client comes in: its account, the server's clock, and the notes that it keeps here.
#include "game/sdk_manager.h"
#include "platform/core/clock.h"
#include "server/world.h"

void addLoginRules(World& world) {
  // A right sign doesn't prove who has logged in, but there is no publisher here to ask.
  world.on(9999, [](const Json& request) {
    uint32_t sign = SDKManager::getAccountSign(request["account"], request["areId"]);
    constexpr int wrongSign = -4;
    return Json{{"rs", request["sign"] == std::to_string(sign) ? 0 : wrongSign}};
  });
  world.on(8888, [](const Json&) { return Json{{"serverTime", Clock::now()}}; });
  world.on(10000, [&world](const Json&) {
    constexpr int newPlayer = 5;
    return Json{{"rs", world.player.name().empty() ? newPlayer : 0}, {"serverTime", Clock::now()}};
  });
  // The client notes something, and gets it back at its next login.
  world.on(30101, [&world](const Json& request) {
    const Json& note = request["cacheInfo"];
    Json others = Json::array();
    Json& notes = world.player.part(PlayerPart("cacheInfos"));
    for (const Json& one : notes)
      if (one["msgType"] != note["msgType"]) others.push_back(one);
    others.push_back(note);
    notes = others;
    return Json{{"rs", 0}, {"msgType", note["msgType"]}};
  });
}
