// What scouts find on the map, and where the player's city moves to.
#include <cmath>

#include "game/proxy/player/item_proxy.h"
#include "game/proxy/world/scout_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/world_layout.h"
#include "server/march_goal.h"
#include "server/modules/army/way.h"
#include "server/modules/social/reports.h"
#include "server/modules/world/cities.h"
#include "server/modules/world/free_ground.h"

namespace {

using Kind = GamePowerConfig;

// The nearest finds of each kind. Another look tells those behind them, and after the last ones the nearest again.
Json nearby(World& world, WorldTile around, size_t look) {
  constexpr size_t batch = 10;
  constexpr int reach = 12;
  struct Hit {
    double way = 0;
    Json info;
  };
  std::vector<Hit> cities, points;
  auto wayTo = [around](WorldTile at) { return std::hypot(at.x - around.x, at.y - around.y); };

  for (const Cast::Person& who : world.cast.others()) {
    Json info = who.as({"playerId", "level", "iconId", "x", "y"});
    const CityLook city = cityLook(who);
    info.update({{"type", int(WorldSearchInfo::CITY)},
                 {"playerName", who.name},
                 {"devValue", city.boom},
                 {"devLimit", city.boomUpLimit}});
    cities.push_back({wayTo(who.city), info});
  }

  for (int x = around.x - reach; x <= around.x + reach; ++x) {
    for (int y = around.y - reach; y <= around.y + reach; ++y) {
      WorldLayout::Res point = WorldLayout::getTileByPos(x, y);
      if (!point || !WorldLayout::isInside(x, y) || !goalAt(world, {x, y}).isFreePoint()) continue;
      points.push_back(
          {wayTo({x, y}),
           {{"type", int(WorldSearchInfo::RESOURCE)}, {"x", x}, {"y", y}, {"iconId", point.resPointId()}}});
    }
  }

  Json found = Json::array();
  for (auto* hits : {&cities, &points}) {
    std::ranges::stable_sort(*hits, {}, &Hit::way);
    size_t batches = std::max<size_t>(1, (hits->size() + batch - 1) / batch);
    size_t first = look % batches * batch;
    for (size_t i = first; i < std::min(hits->size(), first + batch); ++i) {
      Json& info = (*hits)[i].info;
      info["time"] = marchSeconds(world.player, {info["x"], info["y"]});
      found.push_back(info);
    }
  }
  return found;
}

}  // namespace

void addScoutRules(World& world) {
  Player& player = world.player;
  world.on(ScoutProxy::SEARCH, [&world, look = size_t(0)](const Json& request) mutable {
    constexpr int others = 1;  // than those found before
    look = request["opt"] == others ? look + 1 : 0;
    return Json{{"rs", 0}, {"checkInfos", nearby(world, {request["x"], request["y"]}, look)}};
  });

  world.on(ScoutProxy::SPY, [&world, &player](const Json& request) {
    constexpr int askPrice = 1, eachLevel = 200, noSilver = -1, noWay = -2;
    WorldTile at{request["x"], request["y"]};
    const Cast::Person* who = world.cast.at(at);
    WorldLayout::Res point = WorldLayout::getTileByPos(at.x, at.y);
    int price = eachLevel * (who ? who->level : point.level);

    Json answer{{"rs", 0}, {"type", request["type"]}, {"x", at.x}, {"y", at.y}, {"force", request["force"]}};
    if (request["type"] == askPrice) {
      answer["price"] = price;
      return answer;
    }

    if (player.attr(PlayerPowerDefine::POWER_tael) < price) return Json{{"rs", noSilver}};
    if (!payForWay(world, at, Passes::SPY, request["force"] == 1)) return Json{{"rs", noWay}};
    player.take({{Kind::Resource, PlayerPowerDefine::POWER_tael, price}});
    answer["mailId"] = reportSpying(world, at);
    return answer;
  });

  world.on(WorldProxy::MOVE_CITY, [&world, &player](const Json& request) {
    constexpr int ownPlace = 3311;  // 指定迁城令
    constexpr int notFree = -1, noItem = -2;
    WorldTile to{request["x"], request["y"]};
    if (!WorldLayout::isFree(to.x, to.y) || takenGround(world).contains(to)) return Json{{"rs", notFree}};
    if (!player.payOrBuy({{Kind::Item, ownPlace, 1}})) return Json{{"rs", noItem}};
    moveCity(world, to);
    return Json{{"rs", 0}, {"x", to.x}, {"y", to.y}};
  });

  world.on(ItemProxy::MOVE_CITY_AT_RANDOM, [&world, &player](const Json&) {
    constexpr int randomPlace = 3211;  // 随机迁城令
    constexpr int noItem = -1;
    if (!player.pay({{Kind::Item, randomPlace, 1}})) return Json{{"rs", noItem}};
    // Looks drawn by lot, but is the same in each run of a test.
    const WorldTile home = player.home();
    WorldTile about{(home.x * 7 + 131) % WorldLayout::size, (home.y * 5 + 97) % WorldLayout::size};
    WorldTile to = freePlaceBeside(world, about);
    moveCity(world, to);
    return Json{{"rs", 0}, {"x", to.x}, {"y", to.y}};
  });
}
