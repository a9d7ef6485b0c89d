// The season as the world map shows it: in its ground, in what grows there and in the weather. Small phones are spared it.
#pragma once

class MapSeason {
 public:
  static bool isShown();
  static int ofGround();    // one of SeasonInfo's; spring where it isn't shown or known
  static int background();  // of the floor
  static int ofWeather();   // 0: none
};
