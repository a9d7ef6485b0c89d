// Plays on in a process of its own: nothing stays of what happens there but what it tells.
#pragma once
#include <functional>

#include "server/json.h"

void prepareAside();  // before the client starts
Json aside(const std::function<Json()>& play);
