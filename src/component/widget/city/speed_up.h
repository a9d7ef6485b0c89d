// How a running upgrade is sped up next: free near its end, by the legion once, else for gold or items.
//
//   showSpeedUp(quickBtn, nextSpeedUp(pos));
//   if (!speedUpFree(pos)) module().show<UIAcceleration>(building);
#pragma once
#include "game/proxy/city/building_proxy.h"

class Button;

enum class SpeedUpWay { FREE, LEGION_HELP, PAID };
SpeedUpWay nextSpeedUp(BuildingPos pos);
void showSpeedUp(Button& button, SpeedUpWay way);
// Speeds the upgrade up if that costs nothing. False: it has to be paid for.
bool speedUpFree(BuildingPos pos);
