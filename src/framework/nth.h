// The element at a place that counts from 1. A place beyond the ends, as a server or a damaged table may tell it, means
// the nearest one.
//
//   Color light = nth(colors, quality);
#pragma once
#include <algorithm>
#include <iterator>

template <class All>
constexpr auto& nth(All& all, int place) {
  return all[size_t(std::clamp(place, 1, int(std::size(all)))) - 1];
}
