#include "game/proxy/world/map_military_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/receive.h"

namespace {

using enum MapMilitaryProxy::Command;

class MapMilitaryTest : public CityTest {
 protected:
  int badge() const { return proxy<RedPointProxy>().getRedPointNum(RedPointType::MAP_MILITARY); }

  MapMilitaryProxy& military_ = proxy<MapMilitaryProxy>();
};

TEST_F(MapMilitaryTest, aFreshStartCostsVipAndGold) {
  using Reset = MapMilitaryProxy::Reset;
  const struct {
    int vipLevel, resetsToday, gold;
    Reset::State state;
    int price, resetsLeft;
  } cases[] = {{0, 0, 1000, Reset::NEEDS_VIP, 68, 0},  {12, 0, 67, Reset::NEEDS_GOLD, 68, 4},
               {12, 0, 68, Reset::CAN_BUY, 68, 4},     {12, 3, 1000, Reset::CAN_BUY, 388, 1},
               {6, 2, 1000, Reset::NEEDS_VIP, 248, 0}, {12, 4, 1000, Reset::ALL_USED, 388, 0}};
  logIn();
  for (const auto& [vipLevel, resetsToday, gold, state, price, resetsLeft] : cases) {
    role_.setRoleAttrValue(Power::POWER_vipLevel, vipLevel);
    role_.setRoleAttrValue(Power::POWER_gold, gold);
    receive(EXPLOITS_CHANGED, Json{{"info", {{"value", 5}, {"usedTimes", resetsToday}}}});

    const Reset reset = military_.getReset();
    EXPECT_EQ(reset.state, state) << vipLevel << " " << resetsToday;
    EXPECT_EQ(reset.price, price) << resetsToday;
    EXPECT_EQ(reset.left, resetsLeft) << vipLevel << " " << resetsToday;
  }
}

TEST_F(MapMilitaryTest, aNewDayBeginsWithoutBoxes) {
  logIn();
  role_.setRoleAttrValue(Power::POWER_level, 20);
  receive(EXPLOITS_CHANGED, R"({"info": {"value": 9000, "rewardNum": 3, "groupId": 7}})");
  receive(CHAPTER_CHANGED,
          R"({"chapterInfo": {"id": 1, "state": 1, "taskInfo": [{"id": 1, "state": 1}, {"id": 2, "state": 2}]}})");
  EXPECT_EQ(badge(), 2) << "the player can't open boxes yet";

  changeAttributes({{Power::POWER_level, 24}});
  EXPECT_EQ(badge(), 5);

  server_.ignore(OPEN_BOXES);
  military_.openBoxes(5);
  passTime(0.1);
  EXPECT_TRUE(server_.wasSent(OPEN_BOXES, R"({"times": 3})")) << "no more than there are";

  role_.setRoleAttrValue(Power::POWER_level, 35);
  military_.resetCountSyncData();
  EXPECT_EQ(military_.getExploits().groupId, 3) << "the milestones for this level";
  EXPECT_EQ(badge(), 2) << "the rewards of the central plains still wait";
}

}  // namespace
