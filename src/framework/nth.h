// The element at a place that counts from 1. A place beyond the ends, as a server or a damaged table may tell it, means
// the nearest one.
//
//   Color light = nth(colors, quality);
//   post = inRing(post + 1, posts);      // counts from 1, too. After the last place comes the first
//   page = wrapped(page + 1, pages);     // the same for places that count from 0
#pragma once
#include <algorithm>
#include <iterator>

template <class All>
constexpr auto& nth(All& all, int place) {
  return all[size_t(std::clamp(place, 1, int(std::size(all)))) - 1];
}

constexpr int wrapped(int index, int count) { return (index % count + count) % count; }
constexpr int inRing(int place, int count) { return wrapped(place - 1, count) + 1; }
