#pragma once
#include <string_view>

bool isHome(std::string_view module);  // the city, the map, or what lies over both: the bars, the guide and the story
void clearTheWay();                    // closes whatever covers the city or the map
void goHome();                         // to the city alone, from wherever the player is
