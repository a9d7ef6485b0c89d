// What the player may do in lotteries and games, and what their answers change.
#include "game/proxy/events/broad_seal_proxy.h"
#include "game/proxy/events/change_luck_proxy.h"
#include "game/proxy/events/collect_bless_proxy.h"
#include "game/proxy/events/cooking_wine_proxy.h"
#include "game/proxy/events/day_turntable_proxy.h"
#include "game/proxy/events/limited_activity_test.h"
#include "game/proxy/events/pull_bar_proxy.h"
#include "game/proxy/events/rich_village_proxy.h"
#include "game/proxy/events/smash_egg_proxy.h"
#include "game/proxy/events/spring_squib_proxy.h"

namespace {

class LotteriesTest : public LimitedActivityTest {};

TEST_F(LotteriesTest, spentGoldBringsNoMoreHammersThanThereAreEggs) {
  auto& eggs = proxy<SmashEggProxy>();
  logInWithActivity(ActivityDefine::LIMIT_SMASHEGG_ID, R"("smashEggInfos": [{"spendTimes": 16, "remainTimes": 1}])");

  changeAttributes({{Power::POWER_all_spend_coin, 250}});
  EXPECT_EQ(eggs.getSmashEggNumber(kActivity).hammers, 3) << "one from before, and two for 100 gold each";
  EXPECT_EQ(badge(), 3);

  changeAttributes({{Power::POWER_all_spend_coin, 900}});
  EXPECT_EQ(eggs.getSmashEggNumber(kActivity).hammers, 4) << "four eggs are left";

  EXPECT_TRUE(eggs.smash(kActivity, 3));
  EXPECT_FALSE(eggs.smash(kActivity, 1)) << "the first request has no answer yet";
  receive(SmashEggProxy::SMASH, R"({"rs": 0, "rewardList": [{"power": 401}, {"power": 401}, {"power": 401}]})");
  EXPECT_EQ(eggs.getSmashEggNumber(kActivity).eggs, 1);

  role_.resetCountSyncData();
  eggs.resetCountSyncData();
  EXPECT_EQ(eggs.getSmashEggNumber(kActivity).hammers, 0);
  EXPECT_EQ(eggs.getSmashEggNumber(kActivity).eggs, 20);
}

TEST_F(LotteriesTest, aSpinADayIsFreeAndOthersAreEarned) {
  auto& table = proxy<TurnTableProxy>();
  logInWithActivity(ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID, R"("turntableInfos": [{"id": 7, "times": 1}])");
  EXPECT_EQ(table.getZPCount(kActivity).left, 0);

  changeAttributes({{Power::POWER_vipLevel, 2}});
  changeAttributes({{Power::POWER_all_spend_coin, 450}});  // 199 gold a spin
  EXPECT_EQ(table.getZPCount(kActivity).left, 3);
  EXPECT_EQ(table.getZPCount(kActivity).all, 4);

  EventCounter spun{AppEvent::PROXY_UPDATE_ZPVIEW};
  EXPECT_TRUE(table.spin(kActivity, 10));
  receive(TurnTableProxy::SPIN, R"({"rs": -1})");
  EXPECT_EQ(spun.times, 0);

  EXPECT_TRUE(table.spin(kActivity, 10));
  receive(TurnTableProxy::SPIN, R"({"rs": 0, "rewards": [1, 2, 3, 4, 5], "jifen": 40})");
  EXPECT_EQ(table.getZPCount(kActivity).left, 0) << "the count never falls below 0";
  EXPECT_EQ(table.recordOf(kActivity).jifen, 40);
  constexpr int otherActivity = 8;
  EXPECT_EQ(table.recordOf(otherActivity).jifen, 0);
}

TEST_F(LotteriesTest, aRechargeLightsFirecrackers) {
  auto& squibs = proxy<SquibProxy>();
  logInWithActivity(ActivityDefine::LIMIT_SPRING_SQUIB_ID, R"("squibInfos": [{"activityId": 7, "pos": [4]}])");

  const std::map<int, int> earnedByCharge{{0, 0}, {87, 0}, {88, 1}, {587, 1}, {588, 2}, {9887, 5}, {9888, 6}};
  for (auto [charge, earned] : earnedByCharge) {
    changeAttributes({{Power::POWER_today_charge, charge}});
    EXPECT_EQ(SquibProxy::getEarned(), earned) << charge;
    constexpr int lit = 1;
    EXPECT_EQ(squibs.getSquibCanTouchTime(kActivity), std::max(0, earned - lit)) << charge;
  }

  EXPECT_TRUE(squibs.kindle(kActivity, 2));
  receive(SquibProxy::KINDLE, R"({"rs": 0, "activityId": 7})");
  EXPECT_EQ(squibs.recordOf(kActivity).pos, (std::vector{4, 2}));
  EXPECT_EQ(badge(), 4);
}

TEST_F(LotteriesTest, theLeverTurnsOnlyForDraws) {
  EventCounter drawn{AppEvent::PROXY_LABA_DRAWN};
  logInWithActivity(ActivityDefine::LIMIT_ACTION_LABA_ID);
  receive(LabaProxy::DRAW, R"({"rs": 0, "labaInfo": {"activityId": 7, "free": 1, "price": 68, "rewardgroupId": 1}})");
  EXPECT_EQ(drawn.times, 0) << "the server has only told the price";
  EXPECT_EQ(badge(), 1);

  EXPECT_TRUE(proxy<LabaProxy>().draw(kActivity, LabaInfo::TEN));
  receive(LabaProxy::DRAW, R"({"rs": 0, "labaInfo": {"activityId": 7, "type": 10, "rewardgroupId": 5}})");
  EXPECT_EQ(drawn.times, 1);

  LabaInfo once = drawn.last;
  once.type = LabaInfo::ONE;
  const auto prizesOfTen = LabaProxy::getPrizes(drawn.last);
  const auto prizesOfOne = LabaProxy::getPrizes(once);
  ASSERT_EQ(prizesOfTen.size(), 2u);
  EXPECT_EQ(prizesOfTen[0].num, prizesOfOne[0].num * 10);
}

TEST_F(LotteriesTest, eachThrowOfTheDiceHasItsPrice) {
  auto& manor = proxy<RichManorProxy>();
  logInWithActivity(ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID,
                    R"("richManorInfos": [{"activityId": 7, "state": 0, "changeTimes": 3}])");
  EXPECT_EQ(manor.getPriceOfNextThrow(kActivity).num, 1);

  const std::map<int, int> priceByThrowsLeft{{3, 2}, {2, 4}, {1, 8}, {0, 0}};
  for (auto [throwsLeft, price] : priceByThrowsLeft) {
    EXPECT_TRUE(manor.roll(kActivity));
    const Json turn{
        {"activityId", kActivity}, {"state", 1}, {"diceInfo", {6, 6, 1, 2, 3, 4}}, {"changeTimes", throwsLeft}};
    receive(RichManorProxy::ROLL, Json{{"rs", 0}, {"info", turn}});
    EXPECT_EQ(manor.getPriceOfNextThrow(kActivity).num, price) << throwsLeft;
  }

  EXPECT_EQ(manor.recordOf(kActivity).sixes(), 2);
  EXPECT_EQ(manor.getPrize(kActivity, 2).num, 3);
}

TEST_F(LotteriesTest, aSealTakesFivePiecesOfEachKind) {
  auto& seals = proxy<BroadSealProxy>();
  logInWithActivity(
      ActivityDefine::LIMIT_BROADSEAL_ID,
      R"("broadSealInfs": [{"activityId": 7, "broadPostInfos": [{"pos": 2, "num": 12}, {"pos": 7, "num": 5}]}])");

  for (int missing : {1, 3, 4, 5, 6, 8, 9}) {
    EXPECT_EQ(seals.getBroadSealIsCanComposeNum(kActivity), 0) << "without piece " << missing;
    EXPECT_TRUE(seals.buy(kActivity, missing));
    receive(BroadSealProxy::BUY_PIECES, Json{{"rs", 0}, {"activityId", kActivity}, {"pos", missing}});
  }
  EXPECT_EQ(seals.getBroadSealIsCanComposeNum(kActivity), 1);

  EXPECT_TRUE(seals.compose(kActivity));
  receive(BroadSealProxy::COMPOSE, R"({"rs": 0, "activityId": 7})");
  EXPECT_EQ(seals.recordOf(kActivity).numOfPieces(2), 7);
  EXPECT_EQ(seals.recordOf(kActivity).numOfPieces(1), 0);

  constexpr int freeDraw = 0;
  EventCounter drawn{AppEvent::PROXY_BROADSEAL_COLLECT};
  EXPECT_TRUE(seals.draw(kActivity, freeDraw));
  receive(BroadSealProxy::DRAW,
          R"({"rs": 0, "activityId": 7, "time": 0, "posInfos": [{"pos": 1, "num": 1}, {"pos": 2, "num": 7}]})");
  EXPECT_EQ(drawn.last.changePosInfos, std::vector{1}) << "the player had seven pieces of the second kind before";
  EXPECT_EQ(seals.getBroadSealFreeTime(kActivity), 0);
}

// The first blessing takes 4 sheets of paper (4201) and 5 sticks of ink (4202). For the second, 4 of each are enough if
// there is mugwort (4203), too.
TEST_F(LotteriesTest, whatOneBlessingTakesIsGoneForTheNext) {
  logInWithActivity(
      ActivityDefine::LIMIT_COLLECTBLESS_ID,
      R"("itemList": [{"typeid": 4201, "num": 9}, {"typeid": 4202, "num": 9}, {"typeid": 4203, "num": 10}])");

  EXPECT_EQ(BlessProxy::getCollectBlessFullNumber(), 2);
  EXPECT_EQ(badge(), 2);
}

TEST_F(LotteriesTest, whoSitsAtTheTableIsNotAskedAgain) {
  constexpr int zhaoYun = 17, zhangFei = 20;
  auto& cooking = proxy<CookingProxy>();
  logInWithActivity(
      ActivityDefine::LIMIT_COOKINGWINE_ID,
      R"("heroPieceInfos": [{"typeid": 17, "num": 1}, {"typeid": 20, "num": 3}, {"typeid": 99, "num": 3}])");
  EXPECT_EQ(cooking.getGuests(kActivity), (std::vector{zhangFei, zhaoYun}));

  EXPECT_TRUE(cooking.seat(kActivity, 1, zhangFei));
  receive(CookingProxy::SEAT_HERO, R"({"rs": 0, "activityId": 7, "pos": 1, "typeId": 20})");
  EXPECT_EQ(cooking.getGuests(kActivity), std::vector{zhaoYun});

  EXPECT_EQ(cooking.getCookFreeTime(kActivity), 1);
  EXPECT_TRUE(cooking.toast(kActivity, CookingProxy::FREE));
  receive(CookingProxy::TOAST, R"({"rs": 0, "info": [{"pos": 1, "typeId": 20, "fidelity": 1}], "integral": 10})");
  EXPECT_EQ(cooking.getCookFreeTime(kActivity), 0);
  EXPECT_EQ(cooking.recordOf(kActivity).seat(1).fidelity, 1);

  changeAttributes({{Power::POWER_vipLevel, 1}});
  EXPECT_EQ(badge(), 1) << "nobles have another free cup";
}

TEST_F(LotteriesTest, prizesFlyIntoTheBagIfNoScreenShowsThem) {
  const struct {
    int activityKind;
    std::function<bool()> play;
    int command;
    std::string answer;
  } cases[] = {
      {ActivityDefine::LIMIT_SMASHEGG_ID, [] { return proxy<SmashEggProxy>().smash(kActivity, 1); },
       SmashEggProxy::SMASH, R"("rewardList": [{"power": 401, "typeid": 3134, "num": 2}])"},
      {ActivityDefine::LIMIT_CHANGELUCK_ID, [] { return proxy<ChangeLuckProxy>().draw(kActivity, 1); },
       ChangeLuckProxy::DRAW, R"("rewardId": 1, "fortuneInfo": {"id": 7})"},
      {ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID, [] { return proxy<TurnTableProxy>().spin(kActivity, 1); },
       TurnTableProxy::SPIN, R"("rewards": [1])"},
      {ActivityDefine::LIMIT_ACTION_LABA_ID, [] { return proxy<LabaProxy>().draw(kActivity, LabaInfo::ONE); },
       LabaProxy::DRAW, R"("labaInfo": {"activityId": 7, "type": 2, "rewardgroupId": 5})"},
      {ActivityDefine::LIMIT_SPRING_SQUIB_ID, [] { return proxy<SquibProxy>().kindle(kActivity, 1); },
       SquibProxy::KINDLE, R"("activityId": 7)"},
  };
  for (const auto& [activityKind, play, command, answer] : cases) {
    SCOPED_TRACE(command);
    logInWithActivity(activityKind);
    ui_->animations.clear();

    EXPECT_TRUE(play());
    receive(command, R"({"rs": 0, )" + answer + "}");

    ASSERT_EQ(ui_->animations.size(), 1u);
    EXPECT_FALSE(ui_->animations[0].rewards.empty());
  }
}

}  // namespace
