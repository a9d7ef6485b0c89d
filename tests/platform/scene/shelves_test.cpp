#include "platform/scene/shelves.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// The sizes are those of letters and icons, in any order.
TEST(ShelvesTest, picturesLieSideBySideAndLeaveLittleRoomBetweenThem) {
  constexpr int side = 512;  // of the page
  std::vector<bool> isTaken(side * side);
  std::mt19937 random(7);
  Shelves shelves(side, side);
  int areaTaken = 0, timesWithoutRoom = 0;
  while (timesWithoutRoom < 20) {
    const int width = 8 + int(random() % 60);
    const int height = 8 + int(random() % 40);
    const auto place = shelves.take(width, height);
    if (!place) {
      ++timesWithoutRoom;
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
    areaTaken += width * height;
  }

  EXPECT_LE(shelves.usedHeight(), side);
  EXPECT_GT(areaTaken, side * side * 3 / 4);
  EXPECT_FALSE(shelves.take(side + 1, 1));
}

}  // namespace
