// The client's one source of chance. While the clock is stepped by hand it gives the same numbers in each run, so the
// pictures of a scripted play can be compared.
#pragma once
#include <algorithm>
#include <cstdint>

class Chance {
 public:
  static int pick(int least, int most);  // both included
  static float between(float least, float most);
  static bool happens(float probability) { return between(0, 1) < probability; }

  template <class List>
  static void shuffle(List& list) {
    std::ranges::shuffle(list, Chance{});
  }

  // What the standard library expects of a generator.
  using result_type = uint32_t;
  static constexpr uint32_t min() { return 0; }
  static constexpr uint32_t max() { return UINT32_MAX; }
  uint32_t operator()() const;
};
