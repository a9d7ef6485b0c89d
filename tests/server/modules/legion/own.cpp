// The player's own legion.
#include "server/world.h"

void addOwnLegionRules(World& world) {
  world.on(220200, [&world](const Json&) -> Json {
    constexpr int none = -1;
    const Player& player = world.player;
    if (player.attr(PlayerPowerDefine::POWER_LegionId) <= 0) return {{"rs", none}};
    return {{"rs", 0},
            {"mineInfo",
             {{"name", player.info.value("legionName", "")},
              {"level", player.info.value("legionLevel", 0)},
              {"myContribute", player.attr(PlayerPowerDefine::POWER_contribute)}}}};
  });
}
