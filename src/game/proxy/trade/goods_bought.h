// The player has bought a number of pieces of one thing: the popup in which he chose the number closes.
#pragma once
#include "framework/msg_center.h"

namespace AppEvent {
inline constexpr Event<> PROXY_GOODS_BOUGHT;
}
