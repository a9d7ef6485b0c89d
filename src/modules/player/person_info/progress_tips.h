// What a rank, prosperity, command and prestige are, and what the next step of each takes.
#pragma once
#include "game/proxy/player/promotion_proxy.h"

void showProgressTip(Promotion::Kind kind);
