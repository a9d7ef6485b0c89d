#include "game/soldier_utils.h"

#include <gtest/gtest.h>

namespace {

TEST(SoldierUtils, knowsEveryQuality) {
  const char* names[] = {"",     "白色",   "绿色",   "绿色+1", "蓝色",   "蓝色+1", "蓝色+2",
                         "紫色", "紫色+1", "紫色+2", "橙色",   "橙色+1", "橙色+2", ""};
  for (int quality = 0; quality < 14; ++quality)
    EXPECT_EQ(SoldierUtils::getQualityNameByType(quality), names[quality]) << quality;

  const SoldierUtils::Quality bluePlusOne = SoldierUtils::qualityChange(5);
  EXPECT_EQ(bluePlusOne.color, 2);
  EXPECT_EQ(bluePlusOne.plus, 1);
  EXPECT_EQ(bluePlusOne.shade, color(0x119CEE));
  EXPECT_EQ(bluePlusOne.name, "蓝+1");

  const SoldierUtils::Quality unknown = SoldierUtils::qualityChange(13);
  EXPECT_EQ(unknown.color + unknown.plus, 0);
}

}  // namespace
