// How a client comes in: its account, the server's clock, and the records that it keeps here.
#include "game/net_channel.h"
#include "game/proxy/start/system_proxy.h"
#include "game/sdk_manager.h"
#include "platform/core/clock.h"
#include "server/world.h"

namespace {

using enum NetChannel::Command;

}  // namespace

void addLoginRules(World& world) {
  // A right sign doesn't prove who has logged in, but there is no publisher here to ask.
  world.on(LOG_IN_AT_GATE, [](const Json& request) {
    uint32_t sign = SDKManager::getAccountSign(request["account"], request["areId"]);
    constexpr int wrongSign = -4;
    return Json{{"rs", request["sign"] == std::to_string(sign) ? 0 : wrongSign}};
  });
  world.on(HEARTBEAT, [](const Json&) { return Json{{"serverTime", Clock::now()}}; });
  world.on(LOG_IN, [&world](const Json&) {
    constexpr int newPlayer = 5;
    return Json{{"rs", world.player.name().empty() ? newPlayer : 0}, {"serverTime", Clock::now()}};
  });

  // The client stores a record, and gets it back at its next login.
  world.on(SystemProxy::STORE_RECORD, [&world](const Json& request) {
    const Json& note = request["cacheInfo"];
    Json kept = Json::array();
    Json& notes = world.player.part(PlayerPart("cacheInfos"));
    for (const Json& older : notes)
      if (older["msgType"] != note["msgType"]) kept.push_back(older);
    kept.push_back(note);
    notes = kept;
    return Json{{"rs", 0}, {"msgType", note["msgType"]}};
  });
}
