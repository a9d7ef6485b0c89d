// What lies behind a popup or a talk is out of focus.
#pragma once
#include "platform/scene/texture.h"

// A blurred picture of the screens as they are now. None where the graphics card can't make one.
Frame blurredScreen();
