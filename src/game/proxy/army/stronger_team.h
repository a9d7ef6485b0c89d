// Saved teams stay as they are, while soldiers and heroes grow: whoever shows one says when there is a better one.
#pragma once
#include <optional>

#include "game/proxy/army/team.h"

// What the strongest team would be worth, where that is clearly more than this one is.
std::optional<double> strongerThan(const Team& team);
