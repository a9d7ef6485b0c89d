// The player's own legion.
#include "server/world.h"

namespace {

Json membersOf(const World& world) {
  const Player& player = world.player;
  Json members = Json::array({{{"id", player.info["playerId"]},
                               {"name", player.info["name"]},
                               {"iconId", player.info["iconId"]},
                               {"pendantId", player.info["pendantId"]},
                               {"level", player.attr(PlayerPowerDefine::POWER_level)},
                               {"capacity", player.attr(PlayerPowerDefine::POWER_highestCapacity)}}});
  for (const Cast::Person* who : world.cast.membersOf(player.info.value("legionName", ""))) {
    Json member = who->as({"name", "iconId", "pendantId", "level", "vipLevel", "capacity"});
    member["id"] = who->playerId;
    members.push_back(member);
  }
  return members;
}

}  // namespace

void addOwnLegionRules(World& world) {
  world.on(220200, [&world](const Json&) -> Json {
    constexpr int none = -1;
    const Player& player = world.player;
    if (player.attr(PlayerPowerDefine::POWER_LegionId) <= 0) return {{"rs", none}};
    return {{"rs", 0},
            {"memberInfos", membersOf(world)},
            {"mineInfo",
             {{"name", player.info.value("legionName", "")},
              {"level", player.info.value("legionLevel", 0)},
              {"myContribute", player.attr(PlayerPowerDefine::POWER_contribute)}}}};
  });
}
