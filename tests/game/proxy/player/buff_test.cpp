#include "game/proxy/army/march_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/receive.h"
#include "server/world.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Rows of ItemConfig. Each works for 4 hours.
constexpr int kMoreIron = 3031, kTruce = 3121;

constexpr int kBeginnersProtection = 93'600;  // seconds from the creation of the role on

class BuffTest : public CityTest {
 protected:
  std::vector<std::pair<int, int>> attributesAndValues() const {
    std::vector<std::pair<int, int>> all;
    for (const auto& [slot, buff] : buffs_.getItemBuffInfos()) all.emplace_back(slot.powerId, buff.value);
    return all;
  }

  ItemBuffProxy& buffs_ = proxy<ItemBuffProxy>();
};

TEST_F(BuffTest, anItemWorksForItsTime) {
  const BuffSlot ironYield{ItemBuffInfo::YIELD, Power::NOR_POWER_ironyield};
  logIn();
  const int64_t yieldBefore = attribute(Power::POWER_iron_Yield);

  bag_.useItem({kMoreIron, 1});
  passTime(0.2);
  EXPECT_NEAR(buffs_.getBuffRemainTime(ironYield), 4 * 3600, 1);
  EXPECT_GT(attribute(Power::POWER_iron_Yield), yieldBefore);

  bag_.useItem({kMoreIron, 1});
  passTime(0.2);
  EXPECT_NEAR(buffs_.getBuffRemainTime(ironYield), 8 * 3600, 1);

  EXPECT_FALSE(buffs_.isHaveProtectBuff());
  bag_.useItem({kTruce, 1});
  passTime(0.2);
  EXPECT_TRUE(buffs_.isHaveProtectBuff());
}

TEST_F(BuffTest, anItemEndsOnTimeWhileThePlayerIsAway) {
  constexpr int hoursOfItem = 4, hoursAway = 6;
  World world("player");
  auto now = [&world](int attribute) { return world.player.attr(attribute); };
  const int64_t usualYield = now(Power::POWER_iron_Yield);
  const int64_t ironBefore = now(Power::POWER_iron);

  world.handle(ItemProxy::USE_ITEM, {{"typeId", kMoreIron}, {"num", 1}});
  const int64_t gain = hoursOfItem * now(Power::POWER_iron_Yield) + (hoursAway - hoursOfItem) * usualYield;
  ASSERT_LT(ironBefore + gain, now(Power::POWER_iron_Capacity));

  Clock::step(hoursAway * 3600);
  world.handle(LOGIN_SNAPSHOT, {});
  EXPECT_NEAR(double(now(Power::POWER_iron) - ironBefore), double(gain), 2);
}

TEST_F(BuffTest, buffsThatEndTogetherAreEachAskedAbout) {
  logIn();
  server_.push(ItemBuffProxy::BUFFS_CHANGED, R"({"rs": 0, "itemBuffInfo": [
      {"type": 3, "powerId": 69, "remainTime": 2}, {"type": 3, "powerId": 70, "remainTime": 2},
      {"type": 3, "powerId": 71, "remainTime": 2}, {"type": 3, "powerId": 72, "remainTime": 2},
      {"type": 3, "powerId": 73, "remainTime": 2}, {"type": 2, "powerId": 28, "remainTime": 2}]})");
  passTime(4);

  EXPECT_THAT(attributesAndValues(), IsEmpty());
  EXPECT_EQ(std::ranges::count(takeSentCommands(), ItemBuffProxy::ASK_WHETHER_ENDED), 6);
  EXPECT_TRUE(GameConfig::run().isConnected);
  EXPECT_THAT(ui_->messages, IsEmpty())
      << "the server refuses to confirm a buff that is over, and the player needn't know";
}

TEST_F(BuffTest, anyAnswerSettlesWhetherABuffHasEnded) {
  const BuffSlot silverYield{ItemBuffInfo::YIELD, Power::NOR_POWER_taelyield};
  logIn();
  server_.answer(ItemBuffProxy::ASK_WHETHER_ENDED, R"({"rs": 0, "type": 3, "powerId": 69, "remainTime": 5})");
  server_.push(ItemBuffProxy::BUFFS_CHANGED,
               R"({"rs": 0, "itemBuffInfo": [{"type": 3, "powerId": 69, "remainTime": 2}]})");
  passTime(4);
  EXPECT_NEAR(buffs_.getBuffRemainTime(silverYield), 4, 1) << "the server has prolonged it";

  server_.answer(ItemBuffProxy::ASK_WHETHER_ENDED, R"({"rs": -7})");
  passTime(40);
  EXPECT_THAT(attributesAndValues(), IsEmpty());
  EXPECT_TRUE(GameConfig::run().isConnected);
}

TEST_F(BuffTest, newBuffsEndThoseThatCantStayBesideThem) {
  using std::pair;
  // Attributes, the `powerId` of the buffs.
  constexpr int moveForbidden = 90, fasterProduction = 79, firstLook = 309, secondLook = 310, silverYield = 69;
  receive(LOGIN_SNAPSHOT, R"({"itemBuffInfo": [
      {"itemId": 141, "type": 5, "powerId": 90, "remainTime": 100, "buffType": 1, "value": 1},
      {"itemId": 101, "type": 6, "powerId": 79, "remainTime": 100, "buffType": 1, "value": 30},
      {"itemId": 9, "type": 18, "powerId": 309, "remainTime": 100, "value": 2}, {"type": 3, "powerId": 70}]})");
  EXPECT_THAT(attributesAndValues(),
              ElementsAre(pair(moveForbidden, 1), pair(fasterProduction, 30), pair(firstLook, 2)));

  receive(ItemBuffProxy::BUFFS_CHANGED,
          R"({"rs": 0, "itemBuffInfo": [{"type": 18, "powerId": 310, "remainTime": 50, "value": 3}]})");
  EXPECT_THAT(attributesAndValues(), ElementsAre(pair(fasterProduction, 30), pair(secondLook, 3)))
      << "the city has one look, and no lord's skill works on a player without a legion";

  receive(ItemBuffProxy::BUFFS_CHANGED,
          R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [{"type": 3, "powerId": 69, "remainTime": 9, "value": 4}]})");
  EXPECT_THAT(attributesAndValues(), ElementsAre(pair(silverYield, 4))) << "this list was complete";

  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_THAT(attributesAndValues(), IsEmpty());
}

TEST_F(BuffTest, newPlayersAreProtectedByTheServersClock) {
  constexpr int serverTime = 1'600'000'000;  // the phone's own clock is far ahead
  GameConfig::run().serverTime = serverTime;
  auto logInAfter = [](int secondsSinceCreation, int residenceLevel) {
    receive(LOGIN_SNAPSHOT,
            Json{{"actorInfo", {{"roleCreateTime", serverTime - secondsSinceCreation}}},
                 {"attackPlayerTimes", 0},
                 {"buildingInfos",
                  {{{"buildingType", BuildingTypeConfig::COMMAND}, {"index", 1}, {"level", residenceLevel}}}}});
  };

  logInAfter(600, 9);
  EXPECT_TRUE(buffs_.isProtected());
  EXPECT_EQ(buffs_.getNewRoleRemainTime(), kBeginnersProtection - 600);
  receive(MarchProxy::ATTACKS_COUNTED, R"({"rs": 0, "times": 1})");
  EXPECT_FALSE(buffs_.isProtected()) << "the player has attacked somebody";

  logInAfter(600, 10);
  EXPECT_FALSE(buffs_.isProtected()) << "the residence is no longer that of a beginner";
  logInAfter(kBeginnersProtection + 1, 9);
  EXPECT_FALSE(buffs_.isProtected()) << "the time is over";
}

TEST_F(BuffTest, aPlayerIsProtectedFromTheMomentThatHeHasAName) {
  GameConfig::run().serverTime = 1'600'000'000;
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_FALSE(buffs_.isProtected());

  receive(RoleProxy::CREATE_ROLE, R"({"rs": 0, "name": "刘备"})");
  EXPECT_EQ(buffs_.getNewRoleRemainTime(), kBeginnersProtection);

  GameProxys::resetAttr();
  receive(LOGIN_SNAPSHOT, "{}");
  EXPECT_FALSE(buffs_.isProtected()) << "another account, of whose age nothing is known";
}

}  // namespace
