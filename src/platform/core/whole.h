// A float as a whole number within bounds, by default those of its type: toWhole(std::ceil(share * 6), 1, 6). Numbers
// from a server or a damaged table may be too large for the type or NaN, and a plain cast of those may give anything.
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
