#include "platform/core/whole.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

TEST(WholeTest, numbersBeyondTheBoundsAreTheNearestBoundAndNoNumberIsZero) {
  const struct {
    double number;
    int whole, wholeFrom10To20;
  } cases[] = {{14.9, 14, 14},
               {-14.9, -14, 10},
               {2147483647.0, INT_MAX, 20},
               {2147483648.0, INT_MAX, 20},
               {-2147483649.0, INT_MIN, 10},
               {1e300, INT_MAX, 20},
               {-INFINITY, INT_MIN, 10},
               {NAN, 0, 10}};
  for (const auto& [number, whole, wholeFrom10To20] : cases) {
    EXPECT_EQ(toWhole(number), whole) << number;
    EXPECT_EQ(toWhole(number, 10, 20), wholeFrom10To20) << number;
  }

  // The largest whole numbers of 64 bits are no floats: the nearest float lies beyond them.
  EXPECT_EQ(toWhole<int64_t>(9223372036854775808.0), INT64_MAX);
  EXPECT_EQ(toWhole<int64_t>(9223372036854774784.0), 9223372036854774784);
  EXPECT_EQ(toWhole<size_t>(-1), 0u);
}
