// Fights that the player asks for and watches, and those that he wants to see again.
#include "framework/config_data_manager.h"
#include "server/fight.h"
#include "server/modules/army/teams.h"

void addBattleRules(World& world) {
  // A fight that nobody has a rule for is one against that group of monsters.
  world.on(50000, [&world](const Json& request) {
    int type = request["type"];
    if (TeamProxy::isPve(type)) keepTeam(world.player, SavedTeam::PVE, request["infos"]);
    if (auto rule = world.fights.find(type); rule != world.fights.end()) return rule->second(request);
    FightOrder order{.type = type};
    order.left = playersArmy(world, request.value("infos", Json::array()));
    order.right = monsters(request.value("id", 0));
    order.rewards = {{GamePowerConfig::Item, 4014, 2},
                     {GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, 5000}};
    return showFight(world, order, request);
  });
  // Losses and gains wait until then: the battle hides what tells of them. A client that has lost the link won't say it.
  world.on(50001, [&world](const Json& request) {
    int id = request.value("id", 0);
    if (auto battle = world.battles.find(id); battle != world.battles.end()) battle->second.end();
    return Json{{"rs", 0}, {"id", id}};
  });
  world.beforeLogin.push_back([&world] {
    for (auto& [id, battle] : world.battles) battle.end();
  });
  world.on(160005, [&world](const Json& request) {
    constexpr int forgotten = -1;
    auto battle = world.battles.find(request.value("battleId", 0));
    if (battle == world.battles.end()) return Json{{"rs", forgotten}};
    Json report = battle->second.report();
    report["saveTraffic"] = 0;  // he wants to see it
    // Whose side it is told from, only his own attacks say.
    constexpr int watched = 2;
    if (report["battle"]["headIdL"] != world.player.info["playerId"]) report["rc"] = watched;
    world.push(50000, report);
    return Json{{"rs", 0}};
  });
}
