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
  void draw(const Rect& seen);  // every frame; costs next to nothing when it lies outside of what is seen

  // The effect of a team that walks in a direction: 0 degrees lead to the right, 90 up.
  struct Walk {
    const char* effect;
    bool mirrored;
    bool operator==(const Walk&) const = default;
  };
  static Walk walkAt(float degrees);

 private:
  void drawRoad(const Rect& seen, Vec2 team, float left);
  void drawTeam(Vec2 team);

  MarchLineInfo info_;
  Vec2 start_, end_, back_;  // back: one unit long, from the end to the start
  Sprite& road_;
  Frame dashes_;
  Node& team_;
  Node& time_;
  Text& timeTxt_;
  MapEffect walker_{team_};
  Walk walk_{};
  int64_t shownTime_ = -1;
  double firstSeen_ = -1;  // when; the team grows to its full size from then on
};
