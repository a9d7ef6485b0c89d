// The season as the world map shows it: in its ground, in what grows there and in the weather. Android phones always
// show spring, without weather.
#pragma once

class Sprite;
struct Frame;

class MapSeason {
 public:
  static bool isShown();
  static int ofGround();    // one of SeasonInfo's; spring where it isn't shown or known
  static int background();  // the picture of the floor
  static int ofWeather();   // 0: none

  static constexpr float changeTime = 2.5f;                    // s from one season to the next
  static void fadeFrom(const Frame& before, Sprite& picture);  // the picture shows the new season already
};
