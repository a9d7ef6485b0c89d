// The activities that the server runs for everybody, opened and ended as world/timetable.json says.
#include "game/function_id.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "server/world.h"

namespace {

using enum ServerActivityInfo::State;

bool mayJoin(const World& world, const Json& activity) {
  return world.player.attr(PlayerPowerDefine::POWER_level) >= levelOf(activity.value("needs", FunctionId::NONE));
}

Json infos(const World& world) {
  Json list = Json::array();
  for (const Json& activity : world.data.timetable["activities"]) {
    list.push_back(activity["info"]);
    if (!mayJoin(world, activity)) list.back()["state"] = DISABLED;
  }
  return list;
}

Json& entryOf(const World& world, int kind) {
  for (Json& activity : world.data.timetable["activities"])
    if (activity["info"]["type"] == kind) return activity;
  throw std::invalid_argument("no activity of kind " + std::to_string(kind));
}

void tell(World& world) {
  world.pushState(BattleActivityProxy::ACTIVITIES_CHANGED, {{"rs", 0}, {"infos", infos(world)}});
}

void change(World& world, Json& info, bool isOpen) {
  info["state"] = info["realState"] = isOpen ? OPEN : CLOSED;
  tell(world);
  int kind = info["type"];
  for (const auto& listener : world.onActivity[kind]) listener(isOpen);
}

// Opens the activity after this many seconds, and again after each round.
void plan(World& world, Json& activity, int64_t seconds, int64_t round) {
  activity["opensAt"] = world.now() + seconds;
  world.after(seconds, [&world, &activity, round] {
    plan(world, activity, round, round);  // first, so that nextOpening() is right for all that follows from this round

    // When the player was away for long, all rounds that he has missed are due at once. Most are left out, but not the
    // first, where he may have left men.
    const int unseen = world.isCatchingUp() ? activity.value("unseen", 0) + 1 : 0;
    activity["unseen"] = unseen;
    if (unseen <= 1) {
      change(world, activity["info"], true);
      world.after(activity["lasts"], [&world, &activity] { change(world, activity["info"], false); });
    }
  });
}

}  // namespace

Json& activityOf(World& world, int kind) { return entryOf(world, kind)["info"]; }
int64_t nextOpening(const World& world, int kind) { return entryOf(world, kind)["opensAt"]; }
int64_t durationOf(const World& world, int kind) { return entryOf(world, kind)["lasts"]; }

// Before its time. The listeners of `onActivity` hear of the end only when the time is over.
void endActivity(World& world, int kind) {
  Json& info = activityOf(world, kind);
  info["state"] = info["realState"] = CLOSED;
  tell(world);
}

void addTimetableRules(World& world) {
  Json& timetable = world.data.timetable;
  for (Json& activity : timetable["activities"]) {
    activity["info"]["state"] = activity["info"]["realState"] = CLOSED;
    plan(world, activity, activity["opens"], activity.value("every", timetable["round"].get<int64_t>()));
  }

  auto countJoinable = [&world] {
    return std::ranges::count_if(world.data.timetable["activities"],
                                 [&world](const Json& activity) { return mayJoin(world, activity); });
  };
  world.afterEach.push_back([&world, countJoinable, known = countJoinable()]() mutable {
    const auto now = countJoinable();
    if (now == known) return;
    known = now;
    tell(world);  // the player's level opens another one
  });

  // The client never asks for this list, only tests do.
  world.on(BattleActivityProxy::ACTIVITIES_CHANGED,
           [&world](const Json&) { return Json{{"rs", 0}, {"infos", infos(world)}}; });
  world.atLogin["serverActivityInfo"] = [&world] { return infos(world); };
}
