#include "game/proxy/city/city_test.h"
#include "game/proxy/events/day_recharge_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/popular_support_proxy.h"
#include "game/receive.h"

namespace {

// Screens draw as many stars, cards and days as a model says, and go to the places that it names.
class AbsurdNumbersTest : public CityTest {};

TEST_F(AbsurdNumbersTest, modelsKeepOnlyNumbersThatCanBeShown) {
  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"worldTileX": 2000000000, "worldTileY": -7},
                              "supportReward": [{"id": 1}, {"id": 2}, {"id": 3}, {"id": 4}],
                              "continuousRechargeInfo": [{"nowDay": 2000000000}]})");
  EXPECT_EQ(role_.getWorldTilePos(), (WorldTile{599, 0}));
  EXPECT_EQ(proxy<PopularSupportProxy>().getInfos().size(), 3u);
  EXPECT_EQ(proxy<DayRechargeProxy>().getMissedDays(), DayRechargeProxy::DAYS - 1);

  receive(DungeonProxy::GET_DUNGEON,
          R"({"dungeoId": 101, "eventInfo": [{"id": 1, "star": 2000000000}, {"id": 2, "star": -1}]})");
  const DungeonDetailInfo* dungeon = proxy<DungeonProxy>().getDungeonById(101);
  ASSERT_TRUE(dungeon && dungeon->eventInfo.size() == 2);
  EXPECT_EQ(dungeon->eventInfo[0].star, 3);
  EXPECT_EQ(dungeon->eventInfo[1].star, 0);
}

}  // namespace
