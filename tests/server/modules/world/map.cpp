// The world map's tiles, and news of their changes for a player who looks at them.
#include <deque>

#include "game/proxy/world/world_proxy.h"
#include "server/modules/world/cities.h"
#include "server/modules/world/free_ground.h"

namespace {

constexpr int kReach = 4;  // tiles to each side that an answer tells of

Json cityTile(const Cast::Person& who, const CityLook& look, const Json& marks) {
  Json building = who.as({"playerId", "name", "level"});
  building.update({{"buildIcon", look.icon}, {"degree", look.boom}, {"degreemax", look.boomUpLimit}});
  building.update(marks);
  return {{"tileType", int(WorldTileType::Building)}, {"legionName", who.legionName()}, {"buildingInfo", building}};
}

Json ownCity(World& world) {
  const Player& player = world.player;
  const Player::Boost* disguise = guiseNow(player, DISGUISES);
  return cityTile(
      world.cast.self(), cityLook(player),
      {{"protect", int(isProtected(world))}, {"pretendIcon", disguise ? guiseOf(disguise->attribute, DISGUISES) : 0}});
}

class View {
 public:
  explicit View(World& world) : world_(world) {}

  Json tell(WorldTile centre) {
    constexpr size_t most = 3;  // answers that a screen needs
    Json tiles = around(centre, standing());
    std::erase_if(told_, [centre](const Told& told) { return told.centre == centre; });
    told_.push_back({centre, lasting(tiles)});
    if (told_.size() > most) told_.pop_front();
    return {{"rs", 0}, {"x", centre.x}, {"y", centre.y}, {"worldTileInfos", tiles}};
  }

  // Tells the client once that what it was told has changed; then it has to ask again. What was told is forgotten when
  // the player leaves the map, not when he enters it: the client asks for tiles before it says that he looks at them.
  void tellOfChanges() {
    if (wasWatched_ && !map_.isWatched) told_.clear();
    wasWatched_ = map_.isWatched;
    if (!map_.isWatched || told_.empty()) return;

    auto now = standing();
    auto isOld = [&](const Told& told) { return lasting(around(told.centre, now)) != told.tiles; };
    if (std::ranges::none_of(told_, isOld)) return;
    told_.clear();
    world_.push(WorldProxy::MAP_CHANGED, Json::object());
  }

 private:
  struct Told {
    WorldTile centre;
    Json tiles;
  };

  std::vector<Json> standing() const {  // all that stands on the map, which takes its time
    std::vector<Json> all;
    for (const auto& some : map_.tiles) all.push_back(some());
    return all;
  }
  Json around(WorldTile centre, const std::vector<Json>& standing) const {
    Json tiles = Json::array();
    auto add = [&](WorldTile at, const std::function<Json()>& look) {
      if (!isNear(at, centre, kReach)) return;
      tiles.push_back(look());
      tiles.back().update({{"x", at.x}, {"y", at.y}});
    };

    add(world_.cast.self().city, [this] { return ownCity(world_); });
    for (const auto* some : {&world_.cast.others(), &world_.cast.afar()}) {
      for (const Cast::Person& who : *some)
        add(who.city, [&] { return cityTile(who, cityLook(who), marksOf(world_, who)); });
    }
    for (const Json& some : standing)
      for (const Json& tile : some) add({tile["x"], tile["y"]}, [&tile] { return tile; });
    return tiles;
  }
  // The tiles without what the client counts by itself: that is no news.
  static Json lasting(Json tiles) {
    for (Json& tile : tiles) {
      for (const char* part : {"townInfo", "cityInfo"}) {
        if (tile.contains(part)) {
          tile[part].erase("nextStateTime");
          tile[part].erase("occupyNum");
        }
      }
    }
    return tiles;
  }

  World& world_;
  const MapState& map_ = world_.shared.of<MapState>();
  std::deque<Told> told_;
  bool wasWatched_ = false;
};

}  // namespace

void addMapRules(World& world) {
  // A time below 0 counts from now: whenever the account is played, an event of WorldTimeConfig is still to come.
  if (Json& opened = world.player.part(PlayerPart("openServerTime")); opened.is_number() && opened < 0)
    opened = world.now() + opened.get<int64_t>();

  auto view = std::make_shared<View>(world);
  world.afterEach.push_back([view] { view->tellOfChanges(); });
  world.on(WorldProxy::GET_TILES, [view](const Json& request) { return view->tell({request["x"], request["y"]}); });
}
