// The teams on the roads of the world map, of all players. The server sends them to those who look at the map.
#pragma once
#include "game/proxy/basic_proxy.h"

struct MarchLineInfo {
  int64_t teamId = 0;
  Id playerId, legionId;
  int startX = 0, startY = 0, endX = 0, endY = 0;
  int alreadyTime = 0, totalTime = 0;  // seconds
  FIELDS(teamId, playerId, legionId, startX, startY, endX, endY, alreadyTime, totalTime)

  double arrivalTime = 0;  // when the team arrives, by Clock::preciseNow()
  bool operator==(const MarchLineInfo&) const = default;
  bool hasArrived() const;
};

namespace AppEvent {
inline constexpr Event<> PROXY_ROADS_UPDATE;
}

class RoadProxy final : public BasicProxy {
 public:
  RoadProxy();
  void resetAttr() override;
  void requestMarches() const { query<GET_MARCHES>(); }
  const std::vector<MarchLineInfo>& getMarches() const { return marches_; }  // the oldest first

  // What the server is asked, and what it tells by itself.
  enum Command { GET_MARCHES = 80100, MARCH_CHANGED = 80101 };

 private:
  void storeMarch(MarchLineInfo march);
  void makeRoom();

  std::vector<MarchLineInfo> marches_;
};
