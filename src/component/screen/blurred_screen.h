// What lies behind a popup or a talk is out of focus.
#pragma once
#include "platform/scene/texture.h"

// The screens as they are now. None where the graphics card can't do that.
Frame blurredScreen();
