#include "component/state_test.h"
#include "component/widget/player/ui_fight_num_group.h"

namespace {

using FightNumTest = StateTest;

TEST_F(FightNumTest, theOldNumberBecomesTheNewOne) {
  constexpr std::pair<int, int> numbers[] = {{1234, 1240}, {99, 100}, {100, 99}, {0, 7}, {55555, 55555}};
  for (auto [from, to] : numbers) {
    auto& number = getGameLayer().getScaledLayer(ModuleLayer::UI_POP_LAYER).add<UIFightNumGroup>(from, to);
    passTime(0.26);
    EXPECT_EQ(number.text(), std::to_string(from)) << "it hasn't begun to roll";

    passTime(0.9);
    EXPECT_EQ(number.text(), std::to_string(to));
  }
}

}  // namespace
