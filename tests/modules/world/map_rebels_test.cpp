#include <gtest/gtest.h>

#include "modules/world/map/map_rebels_panel.h"

namespace {

std::vector<RewardItem> rewardsFor(int grade, int64_t fightingPower) {
  WorldTileInfo::Rebels army;
  army.rebelArmyType = grade;
  army.capacity = fightingPower;
  return MapRebelsPanel::rewardsFor(army);
}

// A band of fighting power includes its bounds: no army between two of them goes without rewards.
TEST(MapRebelsTest, everyArmyWithinTheBandsIsRewarded) {
  const struct {
    int64_t fightingPower;
    int num;  // of the first reward
  } armies[] = {{0, 0}, {1, 1}, {800'000, 1}, {800'001, 2}, {5'900'000, 4}, {5'900'001, 0}};
  for (auto [fightingPower, num] : armies) {
    const std::vector<RewardItem> rewards = rewardsFor(1, fightingPower);
    EXPECT_EQ(rewards.empty() ? 0 : rewards.front().num, num) << fightingPower;
  }
  EXPECT_TRUE(rewardsFor(9, 500).empty()) << "no such grade";
}

}  // namespace
