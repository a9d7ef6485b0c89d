#include "game/proxy/player/promotion_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/proxy/player/strength.h"
#include "game/receive.h"

namespace {

class PromotionTest : public CityTest {
 protected:
  PromotionProxy& promotion_ = proxy<PromotionProxy>();
};

TEST_F(PromotionTest, prosperityIsDearerInRuins) {
  const struct {
    int64_t prosperity, mostProsperity, gold;
  } cases[] = {{100, 1000, 14}, {500, 1000, 10}, {599, 2000, 2}, {600, 2000, 28}, {1000, 1000, 0}, {1200, 1000, 0}};
  for (const auto& [prosperity, mostProsperity, gold] : cases)
    EXPECT_EQ(PromotionProxy::priceOfProsperity(prosperity, mostProsperity), gold)
        << prosperity << '/' << mostProsperity;
}

// The server often tells the new level before it answers.
TEST_F(PromotionTest, tellsWhatTheRaisedLevelGave) {
  logIn();
  EventCounter promoted(AppEvent::PROXY_PROMOTED);
  server_.ignore(PromotionProxy::RAISE_COMMAND);
  role_.setRoleAttrValue(Power::POWER_commandLevel, 20);

  constexpr bool withGold = true;
  ASSERT_TRUE(promotion_.raiseCommand(withGold));
  EXPECT_FALSE(promotion_.raiseCommand(withGold)) << "the first one has no answer yet";
  role_.setRoleAttrValue(Power::POWER_commandLevel, 21);
  receive(PromotionProxy::RAISE_COMMAND, R"({"rs": 0})");

  EXPECT_EQ(promoted.last.kind, Promotion::COMMAND);
  EXPECT_EQ(promoted.last.gain, 4);
}

TEST_F(PromotionTest, prestigeIsGrantedOnceADay) {
  constexpr int smallGrant = 2, largeGrant = 3;  // rows of PrestigeGiveConfig
  logIn();
  const int64_t prestigeBefore = attribute(Power::POWER_prestige);

  promotion_.takePrestige(smallGrant);
  passTime(0.2);
  EXPECT_EQ(attribute(Power::POWER_prestige), prestigeBefore + 200);
  EXPECT_EQ(role_.getPrestigeState(), 1);

  promotion_.takePrestige(largeGrant);
  EXPECT_EQ(awaitMessage(), "今日已受封");
  EXPECT_EQ(attribute(Power::POWER_prestige), prestigeBefore + 200);

  server_.beginDay();
  passTime(0.2);
  EXPECT_EQ(role_.getPrestigeState(), 0);
}

TEST_F(PromotionTest, ordnanceIsMeasuredByThePlacesThatAreOpen) {
  constexpr int level = 18;     // opens two places for each of the four arms
  constexpr double places = 8;  // the part below is the only one that is worn
  const Json worn{{"id", 1},      {"typeid", 101}, {"type", 1},    {"part", 1},
                  {"quality", 5}, {"strgthlv", 9}, {"remoulv", 4}, {"position", 1}};
  receive(LOGIN_SNAPSHOT, Json{{"actorInfo", {{"attrInfos", attributeRecords({{Power::POWER_level, level}})}}},
                               {"odInfos", Json::array({worn})}});

  EXPECT_DOUBLE_EQ(Strength::percent(Strength::PARTS_QUALITY), 100 / places);
  EXPECT_DOUBLE_EQ(Strength::percent(Strength::PARTS_STRENGTH), 100 * 0.5 / places) << "9 of at most 18";
  EXPECT_DOUBLE_EQ(Strength::percent(Strength::PARTS_REMOULD), 100 * 0.4 / places) << "4 of at most 10";
}

}  // namespace
