// The men of the player's teams that are away: what army they are, and who is left of them.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/army/team.h"
#include "server/modules/army/power.h"

inline constexpr PlayerPart MARCHES{"list"};  // the teams themselves

// The army that a team is. A guest's men have no leaders here.
inline Army armyOfTeam(Player& player, const Json& team) {
  if (team["type"] != int(March::HELP_ME)) {
    Army own = armyAsListed(player, team["fightInfos"]);
    own.team = team.value("id", int64_t{0});
    return own;
  }
  Army army{.name = team["name"]};
  for (const Json& slot : team["fightInfos"])
    if (slot["post"] <= Team::POSTS) army.troops.push_back({slot["post"], slot["typeid"], slot["num"]});
  return army;
}

// Writes into a team how many men it has, what they carry, and whatever else can be told from afar. A team that gathers
// can carry as much as when it began.
inline void countMen(Player& player, Json& team) {
  Army army = armyOfTeam(player, team);
  OwnPower own(player);
  int64_t men = 0, load = 0;
  for (const Troop& troop : army.troops) {
    men += troop.num;
    load += own.load(troop.typeId) * troop.num;
  }

  bool isGuest = team["type"] == int(March::HELP_ME);
  team["soldierNum"] = men;
  team["capacity"] = isGuest ? powerOf(army) : int64_t(own.ofTeam(army, Heroes::LEAD));
  team["initiative"] = army.initiative;
  if (!isGuest) team["load"] = team["type"] == int(March::GATHER) ? team["totalTime"].get<int64_t>() : load;
  if (!team.contains("maxSoldierNum")) team["maxSoldierNum"] = men;
}

// Takes the fallen out of a team.
inline void bury(Player& player, Json& team, const SoldierLoss& loss) {
  int left = loss.num;
  for (Json& slot : team["fightInfos"]) {
    if (slot["typeid"] != loss.typeId || slot["post"] > Team::POSTS) continue;
    int here = std::min(left, slot["num"].get<int>());
    slot["num"] = slot["num"].get<int>() - here;
    left -= here;
  }

  countMen(player, team);
}
