// Who is on the road, as the world map shows it. The armies of the cast go back and forth all the time, so where one is
// follows from the clock alone.
#include "game/global_config.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/world/road_proxy.h"
#include "platform/core/clock.h"
#include "server/march_goal.h"
#include "server/modules/army/men.h"
#include "server/modules/army/way.h"
#include "server/modules/world/cities.h"
#include "server/modules/world/own_line.h"

namespace {

constexpr int64_t kFirstTeam = 1'000'000;  // ids of the cast's teams

struct Walker {
  const Cast::Person* who;
  int64_t id;

  Json line() const {
    int64_t total = marchSeconds(who->city, who->road);
    int64_t leg = Clock::now() / total;
    auto [from, to] = leg % 2 == 0 ? std::pair{who->city, who->road} : std::pair{who->road, who->city};
    return {{"teamId", id},
            {"playerId", who->playerId},
            {"legionId", who->legion ? who->legion->id : "0"},
            {"startX", from.x},
            {"startY", from.y},
            {"endX", to.x},
            {"endY", to.y},
            {"alreadyTime", Clock::now() - leg * total},
            {"totalTime", total}};
  }
};

class Roads {
 public:
  explicit Roads(World& world) : world_(world) {
    for (const Cast::Person& person : world.cast.others())
      if (person.road != person.city) walkers_.push_back({&person, kFirstTeam + int64_t(walkers_.size())});
  }

  Json lines() {
    Json list = ownLines();
    for (const Walker& walker : walkers_)
      if (!isHeld(world_, *walker.who)) list.push_back(walker.line());
    return list;
  }

  // Only a player who looks at the map hears of each army that sets out anew.
  void watch(bool isWatched) {
    world_.shared.of<MapState>().isWatched = isWatched;
    for (int event : events_) world_.cancel(event);
    events_.assign(walkers_.size(), 0);
    for (size_t i = 0; isWatched && i < walkers_.size(); ++i) waitForTurn(i);
  }

 private:
  void waitForTurn(size_t index) {
    Json line = walkers_[index].line();
    int64_t left = line["totalTime"].get<int64_t>() - line["alreadyTime"].get<int64_t>();
    events_[index] = world_.after(left, [this, index] {
      const Walker& walker = walkers_[index];
      const Json line = walker.line();
      if (!isHeld(world_, *walker.who) && !world_.isCatchingUp(line["totalTime"]))  // else it has turned again by now
        world_.push(RoadProxy::MARCH_CHANGED, {{"type", kLineChanged}, {"teamInfo", line}});
      waitForTurn(index);
    });
  }

  // The player's own teams on the road. The rules of the armies keep them.
  Json ownLines() const {
    Json list = Json::array();
    for (const Json& team : world_.atLogin.at(MARCHES)())
      if (isOnRoad(team)) list.push_back(ownLine(world_.player, team));
    return list;
  }

  World& world_;
  std::vector<Walker> walkers_;
  std::vector<int> events_;
};

}  // namespace

void addRoadRules(World& world) {
  auto roads = std::make_shared<Roads>(world);
  world.on(RoadProxy::GET_MARCHES, [roads](const Json&) { return Json{{"rs", 0}, {"teamInfoList", roads->lines()}}; });
  world.on(SystemProxy::WATCH_SCENE, [roads, &world](const Json& request) {
    constexpr int enters = 0;
    const bool isThere = request["type"] == enters;
    if (request["scene"] == GlobalConfig::WORLD_MAP) roads->watch(isThere);
    if (request["scene"] == GlobalConfig::IMPERIAL_CITY) world.shared.of<MapState>().isThroneWatched = isThere;
    return Json::object();
  });
}
