// Plays on in a forked process: what happens there changes nothing here. Only what `play` returns comes back.
#pragma once
#include <functional>

#include "server/json.h"

void prepareAside();  // before the client starts
Json aside(const std::function<Json()>& play);
