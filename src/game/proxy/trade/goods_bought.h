// So many pieces of one thing were bought: what sold them closes.
#pragma once
#include "framework/msg_center.h"

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_GOODS_BOUGHT{"proxy_goods_bought"};
}
