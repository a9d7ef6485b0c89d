// Who holds resource points: the player's teams that gather there, and some of the cast, each beside his own city.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/world/world_proxy.h"
#include "server/march_goal.h"
#include "server/modules/army/men.h"
#include "server/modules/world/free_ground.h"

namespace {

// The map can show a holder's strength only as that of a group of monsters: the one that comes closest.
int groupLike(int64_t capacity) {
  int64_t least = std::numeric_limits<int64_t>::max();
  int group = 0;
  for (Row row : ConfigDataManager::table(ConfigData::MonsterGroupConfig)) {
    if (int64_t off = std::abs(row.num("force") - capacity); off < least) {
      least = off;
      group = row.num("ID");
    }
  }
  return group;
}

constexpr int kOwnGround = 4;                 // tiles around the player's city where nobody else gathers
constexpr int kGathering = -1, kResting = 1;  // what they add to the richness of a point, each minute

class Points {
 public:
  explicit Points(World& world) : world_(world) {
    const WorldTile home = world.player.home();
    for (const Cast::Person& who : world.cast.others()) {
      const bool isMarching = who.road != who.city;
      if (isMarching || !who.legion) continue;
      if (auto at = nearest(who.city); at && !isNear(*at, home, kOwnGround)) {
        holders_.emplace(*at, &who);
        soils_[*at] = {.richness = who.level * who.level / 2, .since = world.now(), .change = kGathering};
      }
    }
  }

  // Gathering wears the soil out, and it rests while nobody gathers.
  void work() {
    std::set<WorldTile> used = ownPoints();
    for (const auto& [at, who] : holders_) used.insert(at);
    for (WorldTile at : used) soils_.try_emplace(at, Soil{.since = world_.now(), .change = kGathering});
    for (auto& [at, soil] : soils_) {
      const int change = used.contains(at) ? kGathering : kResting;
      if (change != soil.change) soil = {richness(at), world_.now(), change};
    }
  }

  Json tiles() const {
    constexpr int protectedVip = 4;  // the VIP level from which nobody may attack a player's points
    const std::set<WorldTile> own = ownPoints();
    Json all = Json::array();
    for (const auto& [at, soil] : soils_) {
      if (!holders_.contains(at) && !own.contains(at)) continue;  // the client takes each point it is told of for held
      Json tile{{"x", at.x}, {"y", at.y}, {"tileType", int(WorldTileType::Resource)}, {"loyaltyCount", richness(at)}};

      if (const Cast::Person* holder = lookUpOrEmpty(holders_, at)) {
        if (holder->legion) tile["legionName"] = holder->legionName();
        auto [group, isNew] = groups_.try_emplace(holder->capacity);
        if (isNew) group->second = groupLike(holder->capacity);
        tile["monsterGroupId"] = group->second;
        tile["resProtect"] = holder->vipLevel >= protectedVip ? 1 : 0;
      }

      if (own.contains(at)) tile["legionName"] = world_.player.legionName();
      all.push_back(tile);
    }
    return all;
  }

  // A beaten player leaves the point to the winner. Where a team of the player's gathers, another finds nothing to do.
  bool findGoal(WorldTile at, MarchGoal& goal) {
    const Cast::Person* holder = lookUpOrEmpty(holders_, at);
    const bool isOwn = ownPoints().contains(at);
    goal.richness = richness(at);  // goalAt() needs it for a free point, too
    if (!holder && !isOwn) return false;
    WorldLayout::Res place = WorldLayout::getTileByPos(at.x, at.y);
    Row point = place.config();

    if (isOwn) {
      goal = {.type = MarchTarget::RESOURCE, .name = std::string(point.text("name")), .level = place.level};
      return true;
    }

    auto onFought = [this, at](const FightResult& result) {
      if (result.won) holders_.erase(at);
      return std::vector<RewardItem>();
    };
    goal = {.type = MarchTarget::RESOURCE,
            .name = std::string(point.text("name")),
            .level = place.level,
            .fightType = BattleType::palyerRes,
            .guards = typicalArmy(*holder),
            .onFought = onFought,
            .who = holder,
            .richness = richness(at)};
    return true;
  }

 private:
  std::set<WorldTile> ownPoints() const {  // where the player's teams gather
    std::set<WorldTile> all;
    for (const Json& team : world_.player.part(MARCHES))
      if (team["type"] == int(March::GATHER)) all.insert({team["x"], team["y"]});
    return all;
  }
  struct Soil {
    int richness = 0;
    int64_t since = 0;
    int change = 0;  // of the richness, in a minute
  };
  int richness(WorldTile at) const {
    constexpr int64_t minute = 60, most = 2400;
    const Soil& soil = lookUpOrEmpty(soils_, at);
    int64_t change = soil.change * ((world_.now() - soil.since) / minute);
    if (change > 0) change += change * helpAt(at) / 100;
    return int(std::clamp(soil.richness + change, int64_t{0}, most));
  }
  // Points around the lord city in whose area the player lives are richer for him, if he has honours there.
  int64_t helpAt(WorldTile at) const {
    constexpr int growth = 81;  // 富饶恢复, as BuffShowConfig numbers it
    const WorldTile home = world_.player.home();
    int area = WorldLayout::getLordCityIdByPos(at.x, at.y);
    bool isHome = area != 0 && area == WorldLayout::getLordCityIdByPos(home.x, home.y);
    return isHome ? world_.player.attr(growth) : 0;
  }
  std::optional<WorldTile> nearest(WorldTile city) const {
    constexpr int reach = 2;
    for (int ring = 1; ring <= reach; ++ring) {
      for (int x = city.x - ring; x <= city.x + ring; ++x) {
        for (int y = city.y - ring; y <= city.y + ring; ++y) {
          if (WorldLayout::getTileByPos(x, y) && !WorldLayout::isLockPos(x, y) && !world_.cast.at({x, y}))
            return WorldTile{x, y};
        }
      }
    }
    return {};
  }

  World& world_;
  std::map<WorldTile, const Cast::Person*> holders_;
  std::map<WorldTile, Soil> soils_;
  mutable std::map<int64_t, int> groups_;  // by fighting power
};

}  // namespace

void addPointRules(World& world) {
  auto points = std::make_shared<Points>(world);
  world.afterEach.push_back([points] { points->work(); });
  MapState& map = world.shared.of<MapState>();
  map.tiles.push_back([points] { return points->tiles(); });
  map.goals.push_back([points](WorldTile at, MarchGoal& goal) { return points->findGoal(at, goal); });
}
