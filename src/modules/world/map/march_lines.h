// All teams on the roads, and marks where the player's own ones go.
#pragma once
#include <map>

#include "game/proxy/army/march_proxy.h"
#include "modules/world/map/march_line.h"

class MarchLines : public Owner {
 public:
  explicit MarchLines(WorldMapFloor& floor);

  void draw(const Rect& seen);  // for every frame
  void updateMarks();           // marks where MarchProxy's teams go now
  size_t count() const { return lines_.size(); }

 private:
  void updateLines();

  struct Mark {
    Node& root;
    double arrives = 0;  // when the team arrives, by Clock::preciseNow()
    MapEffect effect{root};
  };
  using MarkKey = std::tuple<int64_t, March, WorldTile>;        // a team, what it does, and where
  std::unique_ptr<Mark> makeMark(March march, WorldTile tile);  // null: this place gets no mark
  void showClash(Vec2 position);

  WorldMapFloor& floor_;
  std::map<int64_t, std::unique_ptr<MarchLine>> lines_;  // a line for each team
  std::map<MarkKey, std::unique_ptr<Mark>> marks_;
};
