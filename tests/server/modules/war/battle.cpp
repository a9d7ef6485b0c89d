// Fights that the player asks for and watches, and those that he wants to see again.
#include "game/proxy/war/battle_proxy.h"
#include "server/fight.h"
#include "server/modules/army/teams.h"

namespace {
using enum BattleProxy::Command;
}

void addBattleRules(World& world) {
  // A type of fight that has no rule of its own is a fight against a group of monsters.
  world.on(FIGHT, [&world](const Json& request) {
    int type = request["type"];
    if (TeamProxy::isPve(type)) keepTeam(world.player, SavedTeam::PVE, request["infos"]);
    const FightRules& own = world.shared.of<FightRules>();
    if (const World::Rule* rule = lookUp(own, type)) return (*rule)(request);

    FightOrder order{.type = type};
    order.left = playersArmy(world, request["infos"]);
    order.right = monsters(request["id"]);
    order.rewards = {{GamePowerConfig::Item, 4014, 2},  // 寻访令
                     {GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, 5000}};
    return showFight(world, order, request);
  });

  // The player has seen the end: losses and gains waited for that. A client that has lost the link never says it.
  KeptFights& battles = world.shared.of<KeptFights>();
  world.on(END_FIGHT, [&battles](const Json& request) {
    int id = request["id"];
    if (KeptFight* battle = lookUp(battles, id)) battle->end();
    return Json{{"rs", 0}, {"id", id}};
  });
  world.beforeLogin.push_back([&battles] {
    for (auto& [id, battle] : battles) battle.end();
  });

  world.on(GET_STORED_FIGHT, [&world, &battles](const Json& request) {
    constexpr int forgotten = -1;
    const KeptFight* battle = lookUp(battles, number(request["battleId"]));
    if (!battle) return Json{{"rs", forgotten}};
    Json report = battle->report();
    report["saveTraffic"] = 0;  // he wants to see it, whatever he has set

    // The client shows the left side's victory or defeat as the player's own, unless there is no result.
    constexpr int noResult = 2;
    const bool isLeft = report["battle"]["headIdL"] == world.player.info["playerId"];
    if (!isLeft) report["rc"] = noResult;
    world.push(FIGHT, report);
    return Json{{"rs", 0}};
  });
}
