// A place on the world map: both coordinates from 0 to 599.
#pragma once
#include <compare>

#include "platform/core/fields.h"

struct WorldTile {
  int x = 0, y = 0;
  auto operator<=>(const WorldTile&) const = default;
  FIELDS(x, y)
};
