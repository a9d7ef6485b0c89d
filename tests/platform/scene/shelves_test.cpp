#include "platform/scene/shelves.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Letters and icons in any order: each has its own place, and little is left between them.
TEST(ShelvesTest, picturesLieSideBySide) {
  constexpr int side = 512;
  std::vector<bool> isTaken(side * side);
  std::mt19937 chance(7);
  Shelves shelves(side, side);
  int area = 0, misses = 0;
  while (misses < 20) {
    const int width = 8 + int(chance() % 60);
    const int height = 8 + int(chance() % 40);
    auto place = shelves.take(width, height);
    if (!place) {
      ++misses;
      continue;
    }
    ASSERT_LE(place->x + width, side);
    ASSERT_LE(place->y + height, shelves.usedHeight());
    for (int y = place->y; y < place->y + height; ++y) {
      for (int x = place->x; x < place->x + width; ++x) {
        ASSERT_FALSE(isTaken[size_t(y * side + x)]);
        isTaken[size_t(y * side + x)] = true;
      }
    }
    area += width * height;
  }
  EXPECT_LE(shelves.usedHeight(), side);
  EXPECT_GT(area, side * side * 3 / 4);
  EXPECT_FALSE(shelves.take(side + 1, 1));
}

}  // namespace
