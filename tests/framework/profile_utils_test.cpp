#include "framework/profile_utils.h"

#include <gtest/gtest.h>

#include "platform/core/clock.h"
#include "platform/core/until_restart.h"

namespace {

TEST(ProfileUtils, tellsWhatTookHowLong) {
  Clock::stepByHand(0);
  testing::internal::CaptureStdout();
  ProfileUtils::PrintTime(1);
  EXPECT_EQ(ProfileUtils::endTotal(), 0) << "not started";

  ProfileUtils::startTotal();
  Clock::step(0.25);
  ProfileUtils::PrintTime(2);
  Clock::step(0.5);
  ProfileUtils::PrintTime(3);
  EXPECT_NEAR(ProfileUtils::endTotal(), 750, 0.001);

  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "\nProfile===============================> start:\n"
            "Profile============>tag: 2, timeSpan:250.000\n"
            "Profile============>tag: 3, timeSpan:500.000\n"
            "Profile============> timeAll:750.000\n"
            "Profile================================>end\n\n\n");
  resetServices();
}

}  // namespace
