#pragma once

void clearTheWay();  // closes whatever covers the city or the map
void goHome();       // to the city, from wherever the player is
