// Wheels that slow down until they stop at an angle.
#pragma once
#include "platform/scene/action.h"

// How far a wheel turns that stops at an angle after so many rounds, clockwise or (below 0) the other way.
float turningTo(float from, float to, int rounds);
// Turns a wheel so far. It ticks whenever a sector has passed.
ActionPtr turning(Node& wheel, float seconds, float degrees, float sector);
