// Wheels that slow down until they stop at an angle.
#pragma once
#include "platform/scene/action.h"

// How many degrees a wheel turns from one angle to another if it goes around `rounds` times on the way: clockwise, or
// below 0 the other way.
float degreesTo(float from, float to, int rounds);
// Turns a wheel by `degrees`. It ticks whenever a sector has passed.
ActionPtr turnTicking(Node& wheel, float seconds, float degrees, float sector);
