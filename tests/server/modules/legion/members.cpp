// The player's legion: who is in it.
#include "server/world.h"

void addMemberRules(World& world) {
  Player& player = world.player;
  world.on(220200, [&world, &player](const Json&) {
    constexpr int none = -1;
    const std::string legion = player.info.value("legionName", "");
    if (legion.empty()) return Json{{"rs", none}};
    Json members = Json::array({{{"id", player.info["playerId"]},
                                 {"name", player.info["name"]},
                                 {"iconId", player.info["iconId"]},
                                 {"pendantId", player.info["pendantId"]},
                                 {"level", player.attr(PlayerPowerDefine::POWER_level)},
                                 {"capacity", player.attr(PlayerPowerDefine::POWER_highestCapacity)}}});
    for (const Cast::Person* who : world.cast.membersOf(legion)) {
      Json member = who->as({"name", "iconId", "pendantId", "level", "vipLevel", "capacity"});
      member["id"] = who->playerId;
      members.push_back(member);
    }
    return Json{{"rs", 0}, {"memberInfos", members}};
  });
}
