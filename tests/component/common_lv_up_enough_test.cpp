#include "component/widget/player/common_lv_up_enough.h"

#include <gtest/gtest.h>

#include "game/player_power_define.h"
#include "game/proxy/player/role_proxy.h"
#include "game/recording_ui.h"
#include "platform/core/per_run.h"

namespace {

using Kind = GamePowerConfig;

struct Upgrade : Owner {
  std::optional<LevelUpOffer> next() {
    return LevelUpOffer{
        .of = {level}, .missing = missing, .question = 290016, .onGo = handler(this, [this] { ++times; })};
  }
  void tap(const std::vector<RewardItem>& lacks) {
    missing = lacks;
    CommonLvUpEnough(handler(this, &Upgrade::next));
  }
  std::vector<RewardItem> missing;
  int level = 1, times = 0;
};

TEST(CommonLvUpEnough, asksForTheGoldThatIsMissing) {
  {
    RecordingUi ui;
    Upgrade upgrade;
    upgrade.tap({});
    upgrade.tap({{Kind::HeroFragment, 16, 4}});  // pieces of a hero: others stand in for them
    EXPECT_EQ(upgrade.times, 2);
    EXPECT_TRUE(ui.boxes.empty());

    upgrade.tap({{Kind::Item, 4045, 3}, {Kind::Item, 2048, 1}});  // no shop has 2048
    EXPECT_EQ(ui.messages.size(), 1);
    EXPECT_TRUE(ui.boxes.empty());

    upgrade.tap({{Kind::Item, 4045, 3}, {Kind::Item, 4047, 2}});
    ASSERT_EQ(ui.boxes.size(), 1);
    EXPECT_EQ(ui.boxes[0].content, "将星玉,令旗不足，是否花费31元宝购买将星玉,令旗？");
    EXPECT_EQ(upgrade.times, 2);
    proxy<RoleProxy>().setRoleAttrValue(PlayerPowerDefine::POWER_gold, 31);
    ui.boxes[0].onOk();
    EXPECT_EQ(upgrade.times, 3);

    // The question was about a level that has been reached meanwhile.
    upgrade.tap({{Kind::Item, 4045, 3}});
    ASSERT_EQ(ui.boxes.size(), 2);
    upgrade.level = 2;
    ui.boxes[1].onOk();
    EXPECT_EQ(upgrade.times, 3);
  }
  endRun();
}

}  // namespace
