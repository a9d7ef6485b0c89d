// What the player's scouts find on the world map: who and what lies near a place, and what a spy sees there for silver.
#pragma once
#include "game/proxy/social/mail_proxy.h"
#include "game/world_tile.h"

struct WorldSearchInfo {
  enum Type { CITY, RESOURCE };
  int type = CITY, x = 0, y = 0;
  int time = 0;  // how many seconds an army marches there
  std::string playerName;
  int level = 0;
  int devValue = 0, devLimit = 0;  // the city's prosperity, and the most it can have
  int iconId = 0;                  // the player's head, or the resource point's row in ResourcePointConfig
  Id playerId;
  FIELDS(type, x, y, time, playerName, level, devValue, devLimit, iconId, playerId)
};

struct WorldFound {
  WorldTile around;  // where the player has searched
  std::vector<WorldSearchInfo> infos;
};

struct SpyOffer {
  WorldTile tile;
  int price = 0;       // silver
  bool force = false;  // the spy also goes where a shield protects the place
};

namespace AppEvent {
inline constexpr Event<WorldFound> PROXY_WORLD_FOUND;
inline constexpr Event<SpyOffer> PROXY_WORLD_SPY_OFFER;
inline constexpr Event<MailOpen> PROXY_WORLD_SPIED;  // the spy's report, or the id of the mail that brings it
}  // namespace AppEvent

class ScoutProxy final : public BasicProxy {
 public:
  ScoutProxy();
  void search(WorldTile around) const { search(around, Find::ANY); }
  void searchOthers(WorldTile around) const { search(around, Find::OTHERS); }  // finds others than the last search
  // Asks what a spy costs; PROXY_WORLD_SPY_OFFER brings the price. See SpyOffer for `force`.
  void askSpyPrice(WorldTile tile, bool force) const;
  bool spy(const SpyOffer& offer);

  // What the server is asked.
  enum Command { SPY = 80002, SEARCH = 80015 };

 private:
  enum class Find { ANY, OTHERS };  // as the server numbers them
  void search(WorldTile around, Find kind) const;
};
