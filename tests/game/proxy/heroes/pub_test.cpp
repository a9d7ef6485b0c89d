// The tavern: draws at its banquet and its feast, and what a new day changes.
#include "game/proxy/heroes/pub_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;
using testing::Pair;

using enum PubProxy::Command;

class PubTest : public CityTest {
 protected:
  // The player has a free draw at the banquet, three of its tokens and two of the feast's.
  static void logInAtLevel(int level) {
    constexpr int searchToken = 4014, feastToken = 4042;
    const Json actor{{"tanbaoFrees", {1, 0}}, {"attrInfos", attributeRecords({{Power::POWER_level, level}})}};
    const Json items{{{"typeid", searchToken}, {"num", 3}}, {{"typeid", feastToken}, {"num", 2}}};
    receive(LOGIN_SNAPSHOT, Json{{"actorInfo", actor}, {"itemList", items}});
  }
  int badge() const { return proxy<RedPointProxy>().getRedPointNum(RedPointType::PUB); }

  PubProxy& pub_ = proxy<PubProxy>();
};

TEST_F(PubTest, aDrawChangesTheLimitsUnlessItIsRefused) {
  logInAtLevel(20);
  EventCounter opened(AppEvent::PROXY_PUB_OPEN);
  receive(DRAW_AT_BANQUET, R"({"rs": 0, "banquetInfo": {"banquetFreeTime": 0, "banquetInfo": {"oneLotteryTime": 4}},
                               "reward": {"power": 409, "typeid": 5, "num": 1}})");
  EXPECT_THAT(opened.last.rewards, ElementsAre(RewardItem{GamePowerConfig::Hero, 5, 1}));
  EXPECT_FALSE(opened.last.isNine);
  EXPECT_EQ(pub_.getPubFreeData(Pub::BANQUET), 0);
  EXPECT_EQ(pub_.getLimit(Pub::BANQUET)->oneLotteryTime, 4);
  EXPECT_EQ(badge(), 5);

  // A refusal changes nothing, but the screen is told of it.
  receive(DRAW_AT_BANQUET, R"({"rs": -1})");
  EXPECT_EQ(opened.times, 2);
  EXPECT_EQ(opened.last.rs, -1);
  EXPECT_THAT(opened.last.rewards, IsEmpty());
  EXPECT_EQ(pub_.getLimit(Pub::BANQUET)->oneLotteryTime, 4);

  receive(DRAW_NINE_AT_FEAST,
          R"({"rs": 0, "feastInfo": {"doubleTime": 2},
              "reward": [{"power": 412, "typeid": 16, "num": 2}, {"power": 401, "typeid": 4012, "num": 1}]})");
  EXPECT_EQ(opened.last.pub, Pub::FEAST);
  EXPECT_EQ(opened.last.rewards.size(), 2);
  EXPECT_EQ(pub_.getDoubleTime(), 2);
}

TEST_F(PubTest, theFeastOpensAtItsLevelAndEachDayBeginsAnew) {
  logInAtLevel(7);
  EXPECT_FALSE(PubProxy::isFeastOpenOrSay());
  EXPECT_THAT(ui_->messages, ElementsAre("主公达到8级开放盛宴"));
  EXPECT_EQ(badge(), 4) << "the feast's tokens don't count yet";

  logInAtLevel(8);
  EXPECT_TRUE(PubProxy::isFeastOpenOrSay());

  constexpr int exchanged = 3;  // a row of DrinkChangeConfig
  receive(ASK_SHOP, R"({"rs": 0, "drinkOrderTimeInfo": [{"typeId": 3, "changeTime": 2}]})");
  EXPECT_THAT(pub_.getExchanges(), Optional(ElementsAre(Pair(exchanged, 2))));
  receive(ASK_BANQUET, R"({"rs": 0, "banquetInfo": {"banquetFreeTime": 0}})");

  pub_.resetCountSyncData();
  EXPECT_FALSE(pub_.getExchanges() || pub_.getLimit(Pub::BANQUET)) << "what was known yesterday is gone";
  EXPECT_EQ(pub_.getPubFreeData(Pub::BANQUET), 1);
  EXPECT_EQ(pub_.getPubFreeData(Pub::FEAST), 0);
}

}  // namespace
