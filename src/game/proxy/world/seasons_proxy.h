// The world that all players of a server share: its season, and its level, which bounds the players' levels and sets
// prices and speeds.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

struct SeasonInfo {
  enum { SPRING = 1, SUMMER, AUTUMN, WINTER };
  int season = 0, remainTimeOfCurSeason = 0;
  FIELDS(season, remainTimeOfCurSeason)
};
struct WorldLevelInfo {
  int worldLevel = 0;
  std::optional<int> playerLevelLimit, nextPlayerLevelLimit;
  int remainTimeOfOpenNextWorld = 0;
  FIELDS(worldLevel, playerLevelLimit, nextPlayerLevelLimit, remainTimeOfOpenNextWorld)
};

namespace AppEvent {
inline constexpr Event<> PROXY_SEASONS_UPDATE;
inline constexpr Event<> PROXY_SEASONS_UPDATE_WORLDLEVEL;
}  // namespace AppEvent

class SeasonsProxy final : public BasicProxy {
 public:
  SeasonsProxy();
  void initSyncData(const Message& snapshot) override;

  bool isWorldSeasonOpen() const { return isSeasonOpen_; }
  int getCurSeason() const { return season_.season; }  // 0: not told yet
  Row getSeasonConfigData() const;  // of WorldSeasonConfig; none while no season counts for the player
  int getNextSeason() const { return season_.season % 4 + 1; }
  int64_t getRemainTimeOfCurSeason() const;

  bool isWorldLevelOpen() const { return isLevelOpen_; }
  int getWorldLevel() const { return world_.worldLevel; }
  int getWorldPlayerLevelLimit() const;
  int getNextWorldPlayerLevelLimit() const;
  int64_t getRemainTimeOfOpenNextWorld() const;
  Row getWorldLevelConfigData() const;  // of WorldLevelConfig
  double getResCoupon() const;          // what is left of a gold price; round the product up

 private:
  void updateSeason(const SeasonInfo& info);
  void updateWorldLevel(const WorldLevelInfo& info);
  void askForSeason() { send<480002>(); }
  void askForWorldLevel() { send<480000>(); }

  bool isSeasonOpen_ = false, isLevelOpen_ = false;
  SeasonInfo season_;
  WorldLevelInfo world_;
};
