#include "game/proxy/player/promotion_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/proxy/player/strength.h"
#include "game/receive.h"

namespace {

using PromotionTest = CityTest;

TEST_F(PromotionTest, prosperityIsDearerInRuins) {
  const struct {
    int64_t boom, cap, price;
  } cases[] = {{100, 1000, 14}, {500, 1000, 10}, {599, 2000, 2}, {600, 2000, 28}, {1000, 1000, 0}, {1200, 1000, 0}};
  for (const auto& [boom, cap, price] : cases)
    EXPECT_EQ(PromotionProxy::priceOfProsperity(boom, cap), price) << boom << '/' << cap;
}

// The server often tells the new level before it answers.
TEST_F(PromotionTest, tellsWhatTheRaisedLevelGave) {
  logIn();
  EventCounter promoted(AppEvent::PROXY_PROMOTED);
  server_.answer(20004, "null");
  role_.setRoleAttrValue(Power::POWER_commandLevel, 20);
  auto& promotion = proxy<PromotionProxy>();
  ASSERT_TRUE(promotion.raiseCommand(true));
  EXPECT_FALSE(promotion.raiseCommand(true)) << "the first one has no answer yet";
  role_.setRoleAttrValue(Power::POWER_commandLevel, 21);
  receive(20004, R"({"rs": 0})");
  EXPECT_EQ(promoted.last.kind, Promotion::COMMAND);
  EXPECT_EQ(promoted.last.gain, 4);
}

TEST_F(PromotionTest, oneGrantADay) {
  logIn();
  auto& promotion = proxy<PromotionProxy>();
  int64_t prestige = attribute(Power::POWER_prestige);
  promotion.takePrestige(2);
  passTime(0.2);
  EXPECT_EQ(attribute(Power::POWER_prestige), prestige + 200);
  EXPECT_EQ(role_.getPrestigeState(), 1);
  promotion.takePrestige(3);
  EXPECT_EQ(awaitMessage(), "今日已受封");
  EXPECT_EQ(attribute(Power::POWER_prestige), prestige + 200);
}

TEST_F(PromotionTest, ordnanceIsMeasuredByThePlacesThatAreOpen) {
  receive(LOGIN_SNAPSHOT, Json{{"actorInfo", {{"attrInfos", {{{"typeid", Power::POWER_level}, {"value", 18}}}}}},
                               {"odInfos",
                                {{{"id", 1},
                                  {"typeid", 101},
                                  {"type", 1},
                                  {"part", 1},
                                  {"quality", 5},
                                  {"strgthlv", 9},
                                  {"remoulv", 4},
                                  {"position", 1}}}}}
                              .dump());
  // Two places of each of the four arms are open.
  EXPECT_DOUBLE_EQ(Strength::percent(Strength::PARTS_QUALITY), 100 / 8.);
  EXPECT_DOUBLE_EQ(Strength::percent(Strength::PARTS_STRENGTH), 100 / 16.);
  EXPECT_DOUBLE_EQ(Strength::percent(Strength::PARTS_REMOULD), 100 * 0.4 / 8);
}

}  // namespace
