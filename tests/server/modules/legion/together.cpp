// What the members of the player's legion do together: help with buildings, tasks, and the news that it makes.
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "server/modules/legion/legions.h"

namespace {

enum Refusal { ASKED = -2, GONE = -3 };

Json callsOf(Legions& legions) {
  int64_t now = legions.world.now();
  std::erase_if(legions.calls, [&](const Json& call) { return call["end"] <= now; });
  Json list = Json::array();
  for (const Json& call : legions.calls) list.push_back(legions.shown(call));
  return list;
}

}  // namespace

void addTogetherRules(World& world, std::shared_ptr<Legions> legions) {
  world.on(BuildingProxy::ASK_LEGION_FOR_HELP, [legions](const Json& request) {
    int type = request["buildingType"], index = request["index"];
    Json answer{{"rs", 0}, {"buildingType", type}, {"index", index}};
    const CityBuilding* building = legions->player.find(type, index);
    const Json& who = legions->player.info;

    if (!legions->isIn()) {
      answer["rs"] = Legions::IN_NONE;
    } else if (!building || building->end <= legions->world.now() || legions->ownCall(type, index)) {
      answer["rs"] = ASKED;
    } else {
      legions->call({{"name", who["name"]},
                     {"icon", who["iconId"]},
                     {"playerId", who["playerId"]},
                     {"buildtype", type},
                     {"index", index},
                     {"level", building->level},
                     {"time", building->end - legions->world.now()}});
      legions->helpOwn(type, index);
    }
    return answer;
  });

  legions->on(LegionHelpProxy::GET_CALLS,
              [legions](const Json&) { return Json{{"rs", 0}, {"infos", callsOf(*legions)}}; });
  legions->on(LegionHelpProxy::HELP, [legions](const Json& request) {
    size_t helped = std::erase_if(legions->calls, [&](const Json& call) {
      return std::ranges::find(request["ids"], call["id"]) != request["ids"].end() &&
             call["playerId"] != legions->playerId();
    });
    legions->player.didTimes(Player::HELP_BUILDING, int64_t(helped));
    return Json{{"rs", helped > 0 ? 0 : GONE}};
  });

  legions->on(LegionTaskProxy::GET_NEWS,
              [legions](const Json&) { return Json{{"rs", 0}, {"stinfos", legions->news}}; });
  legions->on(LegionTaskProxy::GET_TASKS,
              [legions](const Json&) { return Json{{"rs", 0}, {"info", legions->tasks()}}; });

  world.afterEach.push_back([legions] {
    legions->forgetEnded();
    legions->count();
  });

  world.onDayOver.push_back([legions] { legions->addDayYield(); });
  world.onNewDay.push_back([legions] { legions->beginDay(); });

  world.onLegionRenamed.push_back([&world, legions](const std::string&, const std::string& to) {
    legions->own()->name = to;
    world.player.info["legionName"] = to;
    world.push(RoleProxy::LEGION_NAME_CHANGED, {{"name", to}});
  });

  world.atLogin["legionTask"] = [legions] { return legions->isIn() ? legions->tasks() : Json(); };
  world.atLogin["allhelpinfos"] = [legions] { return legions->isIn() ? callsOf(*legions) : Json(); };
  world.atLogin["helpInfos"] = [legions] {
    if (!legions->isIn()) return Json();
    Json own = Json::array();
    for (const Json& call : legions->calls) {
      if (call["playerId"] == legions->playerId())
        own.push_back({{"index", call["index"]}, {"buildingType", call["buildtype"]}});
    }
    return own;
  };
}
