// The world that all players of a server share: its season, and its level, which bounds the players' levels and sets
// prices and speeds.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

struct SeasonInfo {
  enum { SPRING = 1, SUMMER, AUTUMN, WINTER };
  int season = 0;
  int remainTimeOfCurSeason = 0;  // seconds
  FIELDS(season, remainTimeOfCurSeason)
};
struct WorldLevelInfo {
  int worldLevel = 0;
  std::optional<int> playerLevelLimit, nextPlayerLevelLimit;
  int remainTimeOfOpenNextWorld = 0;  // seconds until the next level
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
  int getCurSeason() const { return season_.season; }  // 0: not known yet
  // The season's row of WorldSeasonConfig; none while no season counts for the player.
  Row getSeasonConfigData() const;
  int getNextSeason() const { return season_.season % SeasonInfo::WINTER + 1; }  // WINTER is the last one
  int64_t getRemainTimeOfCurSeason() const;

  bool isWorldLevelOpen() const { return isLevelOpen_; }
  int getWorldLevel() const { return worldLevel_.worldLevel; }
  int getWorldPlayerLevelLimit() const;
  int getNextWorldPlayerLevelLimit() const;
  int64_t getRemainTimeOfOpenNextWorld() const;
  Row getWorldLevelConfigData() const;  // the row of WorldLevelConfig
  // The factor by which the world's level lowers gold prices: 0.8 takes off a fifth. The product is to be rounded up.
  double getResCoupon() const;

  // What the server is asked.
  enum Command { GET_WORLD_LEVEL = 480000, GET_SEASON = 480002 };

 private:
  void updateSeason(const SeasonInfo& info);
  void updateWorldLevel(const WorldLevelInfo& info);
  void askForSeason() { send<GET_SEASON>(); }
  void askForWorldLevel() { send<GET_WORLD_LEVEL>(); }

  bool isSeasonOpen_ = false, isLevelOpen_ = false;
  SeasonInfo season_;
  WorldLevelInfo worldLevel_;
};
