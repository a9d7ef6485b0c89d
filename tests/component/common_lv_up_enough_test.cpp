#include "component/widget/player/common_lv_up_enough.h"

#include <gtest/gtest.h>

#include "game/player_power_define.h"
#include "game/proxy/player/role_proxy.h"
#include "game/recording_ui.h"
#include "platform/core/per_run.h"

namespace {

using Kind = GamePowerConfig;
constexpr int question = 290016;

struct Upgrade : Owner {
  Handler<void()> go() {
    return handler(this, [this] { ++times; });
  }
  int times = 0;
};

TEST(CommonLvUpEnough, asksForTheGoldThatIsMissing) {
  {
    RecordingUi ui;
    Upgrade upgrade;
    CommonLvUpEnough({}, question, upgrade.go());
    CommonLvUpEnough({{Kind::HeroFragment, 16, 4}}, question,
                     upgrade.go());  // pieces of a hero: others stand in for them
    EXPECT_EQ(upgrade.times, 2);
    EXPECT_TRUE(ui.boxes.empty());

    CommonLvUpEnough({{Kind::Item, 4045, 3}, {Kind::Item, 2048, 1}}, question, upgrade.go());  // no shop has 2048
    EXPECT_EQ(ui.messages.size(), 1);
    EXPECT_TRUE(ui.boxes.empty());

    CommonLvUpEnough({{Kind::Item, 4045, 3}, {Kind::Item, 4047, 2}}, question, upgrade.go());
    ASSERT_EQ(ui.boxes.size(), 1);
    EXPECT_EQ(ui.boxes[0].content, "将星玉,令旗不足，是否花费31元宝购买将星玉,令旗？");
    EXPECT_EQ(upgrade.times, 2);
    proxy<RoleProxy>().setRoleAttrValue(PlayerPowerDefine::POWER_gold, 31);
    ui.boxes[0].onOk();
    EXPECT_EQ(upgrade.times, 3);
  }
  endRun();
}

}  // namespace
