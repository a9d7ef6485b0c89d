#include "game/proxy/world/map_military_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/receive.h"

namespace {

class MapMilitaryTest : public CityTest {
 protected:
  MapMilitaryProxy& military_ = proxy<MapMilitaryProxy>();
  int badge() const { return proxy<RedPointProxy>().getRedPointNum(RedPointType::MAP_MILITARY); }
};

TEST_F(MapMilitaryTest, aFreshStartCostsVipAndGold) {
  using Reset = MapMilitaryProxy::Reset;
  const struct {
    int vip, used, gold;
    Reset::State state;
    int price, left;
  } cases[] = {{0, 0, 1000, Reset::NEEDS_VIP, 68, 0},  {12, 0, 67, Reset::NEEDS_GOLD, 68, 4},
               {12, 0, 68, Reset::CAN_BUY, 68, 4},     {12, 3, 1000, Reset::CAN_BUY, 388, 1},
               {6, 2, 1000, Reset::NEEDS_VIP, 248, 0}, {12, 4, 1000, Reset::ALL_USED, 388, 0}};
  logIn();
  for (const auto& c : cases) {
    role_.setRoleAttrValue(Power::POWER_vipLevel, c.vip);
    role_.setRoleAttrValue(Power::POWER_gold, c.gold);
    receive(530002, Json{{"info", {{"value", 5}, {"usedTimes", c.used}}}}.dump());
    Reset reset = military_.getReset();
    EXPECT_EQ(reset.state, c.state) << c.vip << " " << c.used;
    EXPECT_EQ(reset.price, c.price) << c.used;
    EXPECT_EQ(reset.left, c.left) << c.vip << " " << c.used;
  }
}

TEST_F(MapMilitaryTest, aNewDayBeginsWithoutBoxes) {
  logIn();
  role_.setRoleAttrValue(Power::POWER_level, 20);
  receive(530002, R"({"info": {"value": 9000, "rewardNum": 3, "groupId": 7}})");
  receive(580002,
          R"({"chapterInfo": {"id": 1, "state": 1, "taskInfo": [{"id": 1, "state": 1}, {"id": 2, "state": 2}]}})");
  EXPECT_EQ(badge(), 2) << "he can't open boxes yet";
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": 24}]})");
  EXPECT_EQ(badge(), 5);
  server_.answer(530000, "null");
  military_.openBoxes(5);
  passTime(0.1);
  EXPECT_TRUE(server_.wasSent(530000, R"({"times": 3})")) << "no more than there are";
  role_.setRoleAttrValue(Power::POWER_level, 35);
  military_.resetCountSyncData();
  EXPECT_EQ(military_.getExploits().groupId, 3);
  EXPECT_EQ(badge(), 2) << "what the plains owe him stays";
}

}  // namespace
