// A float as a whole number within bounds: toWhole(std::ceil(share * 6), 1, 6). Those of its type unless others are
// given. What a server or a damaged table has a hand in may be too large for the type, or no number at all, and a plain
// cast of that may give anything.
#pragma once
#include <algorithm>
#include <limits>

template <class Whole = int>
constexpr Whole toWhole(double number, Whole least = std::numeric_limits<Whole>::lowest(),
                        Whole most = std::numeric_limits<Whole>::max()) {
  if (number != number) return std::clamp(Whole(0), least, most);
  if (number <= double(least)) return least;
  return number < double(most) ? Whole(number) : most;
}
