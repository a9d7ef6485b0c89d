#include "game/proxy/world/bandit_dungeon_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

class BanditDungeonTest : public CityTest {
 protected:
  BanditDungeonProxy& bandits = proxy<BanditDungeonProxy>();
};

TEST_F(BanditDungeonTest, aCampStandsOnOneTileAndRestsByItsOwnClock) {
  login();
  receive(340002, R"({"infos": [{"id": 71, "x": 10, "y": 20, "eventId": 1, "remainRestTime": 60},
                                {"id": 72, "x": 11, "y": 20, "eventId": 0, "remainRestTime": 0}]})");
  ASSERT_TRUE(bandits.getBanditDungeon(10, 20));
  EXPECT_FALSE(bandits.getBanditDungeon(11, 20)) << "nothing is seen of it";
  EXPECT_EQ(bandits.getRemainRestTime(71), 60);
  receive(340002, R"({"infos": [{"id": 71, "x": 12, "y": 20, "eventId": 2, "remainRestTime": -1}]})");
  EXPECT_FALSE(bandits.getBanditDungeon(10, 20));
  EXPECT_EQ(bandits.getBanditDungeon(12, 20)->eventId, 2);
  EXPECT_EQ(bandits.getRemainRestTime(71), 60) << "as it was";
  receive(340000, R"({"rs": -2, "id": 71, "remainRestTime": 40})");
  EXPECT_EQ(bandits.getRemainRestTime(71), 40);
  receive(340000, R"({"rs": -1, "id": 71})");
  EXPECT_EQ(bandits.getRemainRestTime(71), 0);
  receive(340001, R"({"rs": 0, "banditInfo": {"id": 71, "x": 12, "y": 20, "eventId": 2}, "isAllKill": 1})");
  EXPECT_FALSE(bandits.getBanditDungeon(12, 20)) << "all are beaten";
}

}  // namespace
