#include "game/proxy/army/march_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/receive.h"
#include "server/world.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class BuffTest : public CityTest {
 protected:
  std::vector<std::pair<int, int>> held() const {  // attribute and value
    std::vector<std::pair<int, int>> all;
    for (auto& [slot, info] : buffs_.getItemBuffInfos()) all.emplace_back(slot.powerId, info.value);
    return all;
  }
  ItemBuffProxy& buffs_ = proxy<ItemBuffProxy>();
};

TEST_F(BuffTest, anItemWorksForItsTime) {
  logIn();
  int64_t yield = attribute(Power::POWER_iron_Yield);
  bag_.useItem({3031, 1});
  passTime(0.2);
  BuffSlot iron{ItemBuffInfo::YIELD, Power::NOR_POWER_ironyield};
  EXPECT_NEAR(buffs_.getBuffRemainTime(iron), 4 * 3600, 1);
  EXPECT_GT(attribute(Power::POWER_iron_Yield), yield);
  bag_.useItem({3031, 1});
  passTime(0.2);
  EXPECT_NEAR(buffs_.getBuffRemainTime(iron), 8 * 3600, 1);
  EXPECT_FALSE(buffs_.isHaveProtectBuff());
  bag_.useItem({3121, 1});
  passTime(0.2);
  EXPECT_TRUE(buffs_.isHaveProtectBuff());
}

TEST_F(BuffTest, anItemWorksNoLongerWhileThePlayerIsAway) {
  constexpr int works = 4, away = 6;  // hours
  World world("player");
  auto now = [&](int attribute) { return world.player.attr(attribute); };
  int64_t plain = now(Power::POWER_iron_Yield);
  int64_t before = now(Power::POWER_iron);
  world.handle(90001, {{"typeId", 3031}, {"num", 1}});
  int64_t gain = works * now(Power::POWER_iron_Yield) + (away - works) * plain;
  ASSERT_LT(before + gain, now(Power::POWER_iron_Capacity));
  Clock::step(away * 3600);
  world.handle(20000, {});
  EXPECT_NEAR(double(now(Power::POWER_iron) - before), double(gain), 2);
}

TEST_F(BuffTest, buffsThatEndTogetherAreEachAskedAbout) {
  logIn();
  server_.push(90003, R"({"rs": 0, "itemBuffInfo": [
      {"type": 3, "powerId": 69, "remainTime": 2}, {"type": 3, "powerId": 70, "remainTime": 2},
      {"type": 3, "powerId": 71, "remainTime": 2}, {"type": 3, "powerId": 72, "remainTime": 2},
      {"type": 3, "powerId": 73, "remainTime": 2}, {"type": 2, "powerId": 28, "remainTime": 2}]})");
  passTime(4);
  EXPECT_THAT(held(), IsEmpty());
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 90002), 6);
  EXPECT_TRUE(GameConfig::run().isConnected);
  EXPECT_THAT(ui_->messages, IsEmpty()) << "that they are over is no refusal to the player";
}

TEST_F(BuffTest, anyAnswerSettlesAnEnd) {
  logIn();
  server_.answer(90002, R"({"rs": 0, "type": 3, "powerId": 69, "remainTime": 5})");
  server_.push(90003, R"({"rs": 0, "itemBuffInfo": [{"type": 3, "powerId": 69, "remainTime": 2}]})");
  passTime(4);
  EXPECT_NEAR(buffs_.getBuffRemainTime({3, 69}), 4, 1);
  server_.answer(90002, R"({"rs": -7})");
  passTime(40);
  EXPECT_THAT(held(), IsEmpty());
  EXPECT_TRUE(GameConfig::run().isConnected);
}

TEST_F(BuffTest, aPushReplacesWhatItMustReplace) {
  receive(LOGIN_SNAPSHOT, R"({"itemBuffInfo": [
      {"itemId": 141, "type": 5, "powerId": 90, "remainTime": 100, "buffType": 1, "value": 1},
      {"itemId": 101, "type": 6, "powerId": 79, "remainTime": 100, "buffType": 1, "value": 30},
      {"itemId": 9, "type": 18, "powerId": 309, "remainTime": 100, "value": 2}, {"type": 3, "powerId": 70}]})");
  EXPECT_THAT(held(), ElementsAre(std::pair(90, 1), std::pair(79, 30), std::pair(309, 2)));
  // Without a legion the player has lost what a city gave him. Of two looks of his city the later one counts.
  receive(90003, R"({"rs": 0, "itemBuffInfo": [{"type": 18, "powerId": 310, "remainTime": 50, "value": 3}]})");
  EXPECT_THAT(held(), ElementsAre(std::pair(79, 30), std::pair(310, 3)));
  receive(90003,
          R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [{"type": 3, "powerId": 69, "remainTime": 9, "value": 4}]})");
  EXPECT_THAT(held(), ElementsAre(std::pair(69, 4)));
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_THAT(held(), IsEmpty());
}

TEST_F(BuffTest, newPlayersAreProtectedByTheServersClock) {
  GameConfig::run().serverTime = 1'600'000'000;  // the phone's own clock is far ahead
  auto start = [](int secondsAgo, int command, int attacks) {
    receive(LOGIN_SNAPSHOT, Json{{"actorInfo", {{"roleCreateTime", 1'600'000'000 - secondsAgo}}},
                                 {"attackPlayerTimes", attacks},
                                 {"buildingInfos", {{{"buildingType", 1}, {"index", 1}, {"level", command}}}}}
                                .dump());
  };
  start(600, 9, 0);
  EXPECT_TRUE(buffs_.isProtected());
  EXPECT_EQ(buffs_.getNewRoleRemainTime(), 93000);
  receive(80018, R"({"rs": 0, "times": 1})");
  EXPECT_FALSE(buffs_.isProtected());
  start(600, 10, 0);
  EXPECT_FALSE(buffs_.isProtected());
  start(93601, 9, 0);
  EXPECT_FALSE(buffs_.isProtected());
}

TEST_F(BuffTest, aPlayerIsProtectedFromTheMomentThatHeHasAName) {
  GameConfig::run().serverTime = 1'600'000'000;
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_FALSE(buffs_.isProtected());
  receive(20008, R"({"rs": 0, "name": "刘备"})");
  EXPECT_EQ(buffs_.getNewRoleRemainTime(), 93600);
  GameProxys::resetAttr();
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_FALSE(buffs_.isProtected()) << "another account, of whose age nothing is known";
}

}  // namespace
