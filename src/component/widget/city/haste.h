// What hastens a running upgrade: it is free near the end, the legion helps once, and everything else is paid for.
//
//   showHaste(quickBtn, hasteOf(pos));
//   if (!hasten(pos)) module().show<UIAcceleration>(building);
#pragma once
#include "game/proxy/city/building_proxy.h"

class Button;

enum class Haste { FREE, LEGION_HELP, PAID };
Haste hasteOf(BuildingPos pos);
void showHaste(Button& button, Haste haste);
bool hasten(BuildingPos pos);  // false when it has to be paid for
