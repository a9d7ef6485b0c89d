// What the player's scouts find on the world map: who and what lies near a place, and what a spy sees there for silver.
#pragma once
#include "game/proxy/social/mail_proxy.h"
#include "game/world_tile.h"

struct WorldSearchInfo {
  enum Type { CITY, RESOURCE };
  int type = CITY, x = 0, y = 0;
  int time = 0;  // seconds of the way there
  std::string playerName;
  int level = 0, devValue = 0, devLimit = 0;  // prosperity
  int iconId = 0;                             // a head, or the point in ResourcePointConfig
  Id playerId;
  FIELDS(type, x, y, time, playerName, level, devValue, devLimit, iconId, playerId)
};

struct WorldFound {
  WorldTile around;  // where the player has searched
  std::vector<WorldSearchInfo> infos;
};

struct SpyOffer {
  WorldTile tile;
  int price = 0;
  bool force = false;
};

namespace AppEvent {
inline constexpr Event<WorldFound> PROXY_WORLD_FOUND;
inline constexpr Event<SpyOffer> PROXY_WORLD_SPY_OFFER;
inline constexpr Event<MailOpen> PROXY_WORLD_SPIED;  // the report, or which mail it is
}  // namespace AppEvent

class ScoutProxy final : public BasicProxy {
 public:
  ScoutProxy();
  void search(WorldTile around) const { search(around, Find::ANY); }
  void searchOthers(WorldTile around) const { search(around, Find::OTHERS); }  // than those found before
  // Asks for the price: PROXY_WORLD_SPY_OFFER. `force`: also where a shield protects it.
  void askSpyPrice(WorldTile tile, bool force) const;
  bool spy(const SpyOffer& offer);

 private:
  enum class Find { ANY, OTHERS };
  void search(WorldTile around, Find which) const;
};
