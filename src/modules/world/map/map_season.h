// The season as the world map shows it: in its ground, in what grows there and in the weather. Android phones always
// show spring, without weather.
#pragma once

class Sprite;
struct Frame;

class MapSeason {
 public:
  static bool hasSeasons();    // whether this phone shows them
  static int groundSeason();   // one of SeasonInfo's; spring where no season is shown or known
  static int background();     // the number of the ground's picture, for WorldMapFloor
  static int weatherSeason();  // 0: no weather

  static constexpr float changeTime = 2.5f;  // s from one season to the next
  // The picture already shows the new season. What it showed before lies over it and fades away.
  static void fadeFrom(const Frame& before, Sprite& picture);
};
