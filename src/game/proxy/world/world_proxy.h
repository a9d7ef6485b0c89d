// The world map's tiles: what the server says of them, on top of what lies there by itself (WorldLayout).
//
// The map asks for the surroundings of the place it shows and draws tile() for each place. What the server said of a
// place stays until it says something else of it, or the player has gone far away.
#pragma once
#include "framework/table.h"
#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"
#include "game/world_layout.h"
#include "platform/core/color.h"

// Four of these are cities: a player's (Building), a town that legions fight over (CityWar), a lord city (City) and a
// place of the imperial war (EmperorCity).
enum class WorldTileType { Empty, Building, Resource, Rebels, BanditDungeon, CityWar, City, EmperorCity };

struct WorldTileInfo {
  struct Building {  // a player's city
    Id playerId;
    std::string name;
    int level = 0, buildIcon = 0;
    int degree = 0, degreemax = 0;  // prosperity
    int protect = 0;                // above 0: the city can't be attacked
    // Above 0: the city looks like a resource point. This is the type of disguise in BuildingSurfaceConfig.
    int pretendIcon = 0;
    int banMove = 0;  // 1: a lord's skill keeps the city from moving
    bool operator==(const Building&) const = default;
    FIELDS(playerId, name, level, buildIcon, degree, degreemax, protect, pretendIcon, banMove)
  };
  struct Town {
    int townId = 0;
    int attackNum = 0, defendNum = 0;        // how many teams attack the town, and how many defend it
    int stateStatus = 0, nextStateTime = 0;  // a TownInfo::Status, and the seconds until the next one
    std::string legionName;
    bool operator==(const Town&) const = default;
    FIELDS(townId, attackNum, defendNum, stateStatus, nextStateTime, legionName)
  };
  // A place of the imperial war.
  struct Emperor {
    int cityId = 0, cityStatus = 0;        // cityStatus: an EmperorCityInfo::Status
    int occupyNum = 0, integralSpeed = 0;  // how far it is occupied, and how much that changes in a second
    int nextStateTime = 0;
    std::string legionName;
    int64_t updatedAt = 0;  // when occupyNum came; 0 if it doesn't change
    bool operator==(const Emperor&) const = default;
    FIELDS(cityId, cityStatus, integralSpeed, occupyNum, nextStateTime, legionName)
  };
  struct Rebels {
    struct Team {
      std::vector<TeamSlot> info;
      bool operator==(const Team&) const = default;
      FIELDS(info)
    };
    int rebelArmyType = 0, level = 0;
    int nowHp = 0;                             // percent
    int64_t capacity = 0, masterCapacity = 0;  // the first decides on the rewards, the second is shown
    Team monsterInfo;
    bool operator==(const Rebels&) const = default;
    FIELDS(rebelArmyType, level, nowHp, capacity, masterCapacity, monsterInfo)
  };

  int x = 0, y = 0;
  WorldTileType tileType = WorldTileType::Empty;
  std::optional<Building> buildingInfo = {};
  std::optional<Town> townInfo = {};
  std::optional<Emperor> cityInfo = {};
  std::optional<Rebels> rebelInfo = {};
  // The rebels. At a resource point it is a group that shows how strong the player is who holds it.
  int monsterGroupId = 0;
  int loyaltyCount = 0;  // how rich a resource point is
  int resProtect = 0;    // 1: the resource point can't be attacked
  std::string legionName = {};
  FIELDS(x, y, tileType, buildingInfo, townInfo, cityInfo, rebelInfo, monsterGroupId, loyaltyCount, resProtect,
         legionName)

  // What the client adds.
  WorldLayout::Res resInfo = {};
  int cityId = 0;                                    // the lord city that stands here; 0: none
  std::optional<BanditDungeonInfo> banditInfo = {};  // the player's own bandits camp here
  bool isPlayerRes = false;                          // somebody holds the resource point, or is on his way
  WorldTile place() const { return {x, y}; }
  bool operator==(const WorldTileInfo&) const = default;
};

struct WorldAreaAnswer {
  int rs = 0, x = 0, y = 0;
  std::vector<WorldTileInfo> worldTileInfos;
  FIELDS(rs, x, y, worldTileInfos)
};

namespace AppEvent {
inline constexpr Event<WorldTile> PROXY_WORLD_TILES;  // there is news of the tiles around this one
inline constexpr Event<> PROXY_WORLD_CHANGED;         // what the map shows is out of date, so it has to ask again
inline constexpr Event<WorldTile> PROXY_WORLD_SHOW_TILE;
// The player has moved his city there. PROXY_BUILDING_MOVE comes after every move, after this one perhaps later.
inline constexpr Event<WorldTile> PROXY_WORLD_CITY_MOVED;
}  // namespace AppEvent

class WorldProxy final : public BasicProxy {
 public:
  WorldProxy();
  void resetAttr() override;
  void update() override;

  WorldTileInfo tile(WorldTile at) const;
  // The player whose city stands there; a zero id if none is known of.
  Id ownerOf(WorldTile at) const;
  void requestTiles(WorldTile centre) { query<GET_TILES>(centre); }
  // Seconds until a town or a place of the imperial war comes to its next state.
  int64_t getStateTime(WorldTile tile) const { return getRemainTime(stateKey(tile)); }

  // For models whose answers also say how a city on the map looks now.
  void updateCity(WorldTile at, int degree, int degreemax, int buildIcon);
  bool moveCity(WorldTile to);  // moves the player's own city

  // Where the map was left, to open it there again.
  const std::optional<WorldTile>& getLastMoveTile() const { return lastMoveTile_; }
  void setLastMoveTile(WorldTile tile) { lastMoveTile_ = tile; }
  // Moves the map to the tile: at once, or when the map opens. ModuleJumpManager::showTile opens it, too.
  void showTile(WorldTile tile);

  // Loyalty, the riches of a resource point: its colour, and how much faster it makes gathering.
  static Row getLoyaltyConfigInfo(int loyalty);
  static int getColorByLoyalty(int loyalty);
  static Color getColorValueByLoyalty(int loyalty);
  static double getPlusValueByLoyalty(int loyalty);  // a factor: 1.2 is a fifth faster
  static double getVipSpeedUpCollectRes();           // what the VIP level adds to that factor: 0.2 is a fifth
  static int getSubBattleType(int resLevel);         // the kind of fight over a resource point of this level

  // What the server is asked, and what it tells by itself.
  enum Command { GET_TILES = 80000, MOVE_CITY = 80005, MAP_CHANGED = 80016 };

 private:
  void onRefused() override { MsgCenter::sendNotification(AppEvent::PROXY_WORLD_CHANGED); }
  static std::string stateKey(WorldTile tile) { return std::to_string(tile.x) + "_" + std::to_string(tile.y); }
  void onTiles(const WorldAreaAnswer& answer);
  void forgetCity(Id playerId);
  void changeCity(WorldTile at, const std::function<void(WorldTileInfo::Building&)>& change);

  std::map<WorldTile, WorldTileInfo> tiles_;  // as the server has sent them
  std::optional<WorldTile> lastMoveTile_;
};
