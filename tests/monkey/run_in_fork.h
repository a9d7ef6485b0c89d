// Plays on in a forked process: what happens there changes nothing here. Only what `play` returns comes back, or
// {"fault": text} if it throws.
#pragma once
#include <functional>

#include "server/json.h"

void prepareForks();  // to be called before the client starts
Json runInFork(const std::function<Json()>& play);
