#pragma once
#include <string_view>

// Whether it is the city, the map, or what lies over both: the bars, the guide and the story.
bool isHome(std::string_view module);

void clearTheWay();  // closes whatever covers the city or the map
void goHome();       // leads to the city alone, from wherever the player is
