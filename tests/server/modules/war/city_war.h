// What the wars over towns, lord cities and imperial cities share.
#pragma once
#include "framework/config_data_manager.h"
#include "game/proxy/world/world_proxy.h"
#include "server/march_goal.h"
#include "server/modules/army/men.h"
#include "server/modules/army/way.h"
#include "server/world.h"

inline int marchTime(const World& world, Row place) {
  return marchSeconds(world.player, {place.num("dataX"), place.num("dataY")});
}

// The player's teams that are at a place, or on their way there; with `as` only those on that errand.
inline std::vector<Json> teamsAt(World& world, Row place, std::optional<March> as = {}) {
  std::vector<Json> there;
  for (const Json& team : world.player.part(MARCHES)) {
    bool isThere = team["x"] == place.num("dataX") && team["y"] == place.num("dataY");
    if (!isThere) continue;
    if (as ? team["type"] == int(*as) : team["type"] != int(March::RETURN)) there.push_back(team);
  }
  return there;
}

// Somebody attacks a place where teams of the player's stay. He meets them one after the other, until one stops him;
// teams that are beaten go home.
inline std::vector<FightResult> meetTeams(World& world, Row place, Army attacker, int fightType,
                                          const Player::Bonuses& support) {
  std::vector<FightResult> fights;
  for (const Json& stationed : teamsAt(world, place)) {
    const int64_t id = stationed["id"];
    Json* team = world.player.part(MARCHES).lookUp("id", id);
    bool hasArrived = stationed["type"] == int(March::LEGION_FIGHT) || stationed["type"] == int(March::IMPERIAL_FIGHT);
    if (!hasArrived) continue;

    Army own = armyOfTeam(world.player, stationed);
    for (auto [attribute, value] : support) own.bonuses[attribute] += value;
    FightResult result = fight({.type = fightType, .left = attacker, .right = own});
    keepReport(world, result);

    for (const SoldierLoss& loss : result.lostRight) {
      bury(world.player, *team, loss);
      world.player.wounded[loss.typeId] += loss.wounded;
    }
    attacker.troops = result.left;
    fights.push_back(result);

    if (!result.won) {
      world.push(MarchProxy::TEAM_CHANGED, {{"rs", 0}, {"taskTeamInfo", *team}});
      break;
    }
    world.ask(MarchProxy::SPEED_UP_OR_CALL_HOME, {{"id", std::to_string(id)}});
  }
  return fights;
}
