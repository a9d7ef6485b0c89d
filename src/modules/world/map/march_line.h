// A team on the road, of any player: dashes that lead from it to where it goes, the team itself and the time left.
#pragma once
#include "game/proxy/world/road_proxy.h"
#include "modules/world/map/map_effect.h"
#include "modules/world/map/world_map_floor.h"

class Text;

class MarchLine {
 public:
  explicit MarchLine(WorldMapFloor& floor);
  ~MarchLine();
  MarchLine(const MarchLine&) = delete;

  void setInfo(const MarchLineInfo& info);
  const MarchLineInfo& info() const { return info_; }
  void draw(const Rect& seen);  // for every frame; costs next to nothing while the line is out of view

  // The effect of a team that walks in a direction: 0 degrees lead to the right, 90 up.
  struct Walk {
    const char* effect;
    bool mirrored;
    bool operator==(const Walk&) const = default;
  };
  static Walk walkAt(float degrees);

 private:
  void drawRoad(const Rect& seen, Vec2 team, float wayLeft);
  void drawTeam(Vec2 team);

  MarchLineInfo info_;
  Vec2 start_, end_;
  Vec2 backwards_;  // the direction from the end to the start, one unit long
  Sprite& road_;
  Frame dashes_;
  Node& team_;
  Node& time_;
  Text& timeTxt_;
  MapEffect walker_{team_};
  Walk walk_{};
  int64_t shownTime_ = -1;  // the seconds that timeTxt_ names
  double firstSeen_ = -1;   // when the team came into view first; from then on it grows to its full size
};
