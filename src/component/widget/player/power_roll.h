// The fighting power has changed: the old number drops out of its window digit by digit, the new one into it, and the
// difference rises beside it.
#pragma once
#include <cstdint>

#include "platform/core/handler.h"

class Node;

void rollPower(Node& room, int64_t from, int64_t to, const Handler<void()>& onComplete);
