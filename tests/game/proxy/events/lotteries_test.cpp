// What the player may do in lotteries and games, and what their answers change.
#include "game/proxy/army/army_test.h"
#include "game/proxy/events/broad_seal_proxy.h"
#include "game/proxy/events/change_luck_proxy.h"
#include "game/proxy/events/collect_bless_proxy.h"
#include "game/proxy/events/cooking_wine_proxy.h"
#include "game/proxy/events/day_turntable_proxy.h"
#include "game/proxy/events/pull_bar_proxy.h"
#include "game/proxy/events/rich_village_proxy.h"
#include "game/proxy/events/smash_egg_proxy.h"
#include "game/proxy/events/spring_squib_proxy.h"

namespace {

class LotteriesTest : public ArmyTest {
 protected:
  // Begins one activity of the kind, with the id 7.
  void begin(int uitype, const std::string& more = {}) {
    logInWith({}, R"("limitActivitys": [{"activityId": 7, "endTime": 9999999999, "effectId": 1, "uitype": )" +
                      std::to_string(uitype) + "}]" + (more.empty() ? "" : ", " + more));
  }
  void set(int attribute, int64_t value) {
    receive(ATTRIBUTES_CHANGED, Json{{"diffs", {{{"typeid", attribute}, {"value", value}}}}}.dump());
  }
  int badge() const { return proxy<RedPointProxy>().getRedPointById(7); }
};

TEST_F(LotteriesTest, spentGoldBringsHammersForSoManyEggsADay) {
  auto& eggs = proxy<SmashEggProxy>();
  begin(ActivityDefine::LIMIT_SMASHEGG_ID, R"("smashEggInfos": [{"spendTimes": 16, "remainTimes": 1}])");
  set(Power::POWER_all_spend_coin, 250);
  EXPECT_EQ(eggs.getSmashEggNumber(7).hammers, 3);  // 100 gold each
  EXPECT_EQ(badge(), 3);
  set(Power::POWER_all_spend_coin, 900);
  EXPECT_EQ(eggs.getSmashEggNumber(7).hammers, 4);  // no more hammers than eggs that are left
  EXPECT_TRUE(eggs.smash(7, 3));
  EXPECT_FALSE(eggs.smash(7, 1));
  receive(230030, R"({"rs": 0, "rewardList": [{"power": 401}, {"power": 401}, {"power": 401}]})");
  EXPECT_EQ(eggs.getSmashEggNumber(7).eggs, 1);
  role_.resetCountSyncData();
  eggs.resetCountSyncData();
  EXPECT_EQ(eggs.getSmashEggNumber(7).hammers, 0);
  EXPECT_EQ(eggs.getSmashEggNumber(7).eggs, 20);
}

TEST_F(LotteriesTest, aSpinADayIsFreeAndOthersAreEarned) {
  auto& table = proxy<TurnTableProxy>();
  begin(ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID, R"("turntableInfos": [{"id": 7, "times": 1}])");
  EXPECT_EQ(table.getZPCount(7).left, 0);
  set(Power::POWER_vipLevel, 2);
  set(Power::POWER_all_spend_coin, 450);  // 199 gold a spin
  EXPECT_EQ(table.getZPCount(7).left, 3);
  EXPECT_EQ(table.getZPCount(7).all, 4);
  EventCounter spun{AppEvent::PROXY_UPDATE_ZPVIEW};
  EXPECT_TRUE(table.spin(7, 10));
  receive(230022, R"({"rs": -1})");
  EXPECT_EQ(spun.times, 0);
  EXPECT_TRUE(table.spin(7, 10));
  receive(230022, R"({"rs": 0, "rewards": [1, 2, 3, 4, 5], "jifen": 40})");
  EXPECT_EQ(table.getZPCount(7).left, 0);  // the count never falls below 0
  EXPECT_EQ(table.recordOf(7).jifen, 40);
  EXPECT_EQ(table.recordOf(8).jifen, 0);
}

TEST_F(LotteriesTest, aRechargeLightsFirecrackers) {
  auto& squibs = proxy<SquibProxy>();
  begin(ActivityDefine::LIMIT_SPRING_SQUIB_ID, R"("squibInfos": [{"activityId": 7, "pos": [4]}])");
  for (auto [charge, earned] : std::map<int, int>{{0, 0}, {87, 0}, {88, 1}, {587, 1}, {588, 2}, {9887, 5}, {9888, 6}}) {
    set(Power::POWER_today_charge, charge);
    EXPECT_EQ(SquibProxy::getEarned(), earned) << charge;
    EXPECT_EQ(squibs.getSquibCanTouchTime(7), std::max(0, earned - 1)) << charge;
  }
  EXPECT_TRUE(squibs.kindle(7, 2));
  receive(230026, R"({"rs": 0, "activityId": 7})");
  EXPECT_EQ(squibs.recordOf(7).pos, (std::vector{4, 2}));
  EXPECT_EQ(badge(), 4);
}

TEST_F(LotteriesTest, theLeverTurnsForDrawsAlone) {
  EventCounter drawn{AppEvent::PROXY_LABA_DRAWN};
  begin(ActivityDefine::LIMIT_ACTION_LABA_ID);
  receive(230003, R"({"rs": 0, "labaInfo": {"activityId": 7, "free": 1, "price": 68, "rewardgroupId": 1}})");
  EXPECT_EQ(drawn.times, 0);
  EXPECT_EQ(badge(), 1);
  EXPECT_TRUE(proxy<LabaProxy>().draw(7, LabaInfo::TEN));
  receive(230003, R"({"rs": 0, "labaInfo": {"activityId": 7, "type": 10, "rewardgroupId": 5}})");
  EXPECT_EQ(drawn.times, 1);
  LabaInfo once = drawn.last;
  once.type = LabaInfo::ONE;
  auto ten = LabaProxy::getPrizes(drawn.last);
  auto one = LabaProxy::getPrizes(once);
  ASSERT_EQ(ten.size(), 2u);
  EXPECT_EQ(ten[0].num, one[0].num * 10);
}

TEST_F(LotteriesTest, eachThrowOfTheDiceHasItsPrice) {
  auto& manor = proxy<RichManorProxy>();
  begin(ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID,
        R"("richManorInfos": [{"activityId": 7, "state": 0, "changeTimes": 3}])");
  EXPECT_EQ(manor.getPriceOfNextThrow(7).num, 1);
  for (auto [left, price] : std::map<int, int>{{3, 2}, {2, 4}, {1, 8}, {0, 0}}) {
    EXPECT_TRUE(manor.roll(7));
    receive(570000,
            Json{{"rs", 0},
                 {"info", {{"activityId", 7}, {"state", 1}, {"diceInfo", {6, 6, 1, 2, 3, 4}}, {"changeTimes", left}}}}
                .dump());
    EXPECT_EQ(manor.getPriceOfNextThrow(7).num, price) << left;
  }
  EXPECT_EQ(manor.recordOf(7).sixes(), 2);
  EXPECT_EQ(manor.getPrize(7, 2).num, 3);
}

TEST_F(LotteriesTest, aSealTakesSoManyOfEachPiece) {
  auto& seals = proxy<BroadSealProxy>();
  begin(ActivityDefine::LIMIT_BROADSEAL_ID,
        R"("broadSealInfs": [{"activityId": 7, "broadPostInfos": [{"pos": 2, "num": 12}, {"pos": 7, "num": 5}]}])");
  for (int pos : {1, 3, 4, 5, 6, 8, 9}) {
    EXPECT_EQ(seals.getBroadSealIsCanComposeNum(7), 0) << "without piece " << pos;
    EXPECT_TRUE(seals.buy(7, pos));
    receive(230043, Json{{"rs", 0}, {"activityId", 7}, {"pos", pos}}.dump());
  }
  EXPECT_EQ(seals.getBroadSealIsCanComposeNum(7), 1);
  EXPECT_TRUE(seals.compose(7));
  receive(230044, R"({"rs": 0, "activityId": 7})");
  EXPECT_EQ(seals.recordOf(7).numOfPieces(2), 7);
  EXPECT_EQ(seals.recordOf(7).numOfPieces(1), 0);

  EventCounter drawn{AppEvent::PROXY_BROADSEAL_COLLECT};
  EXPECT_TRUE(seals.draw(7, 0));
  receive(230042, R"({"rs": 0, "activityId": 7, "time": 0, "posInfos": [{"pos": 1, "num": 1}, {"pos": 2, "num": 7}]})");
  EXPECT_EQ(drawn.last.changePosInfos, std::vector{1});
  EXPECT_EQ(seals.getBroadSealFreeTime(7), 0);
}

TEST_F(LotteriesTest, whatOneBlessingTakesIsGoneForTheNext) {
  begin(ActivityDefine::LIMIT_COLLECTBLESS_ID,
        R"("itemList": [{"typeid": 4201, "num": 9}, {"typeid": 4202, "num": 9}, {"typeid": 4203, "num": 10}])");
  EXPECT_EQ(BlessProxy::getCollectBlessFullNumber(), 2);  // 4 and 5 of the common ones, then 4 and 4
  EXPECT_EQ(badge(), 2);
}

TEST_F(LotteriesTest, whoSitsAtTheTableIsNotAskedAgain) {
  auto& cooking = proxy<CookingProxy>();
  begin(ActivityDefine::LIMIT_COOKINGWINE_ID,
        R"("heroPieceInfos": [{"typeid": 17, "num": 1}, {"typeid": 20, "num": 3}, {"typeid": 99, "num": 3}])");
  EXPECT_EQ(cooking.getGuests(7), (std::vector{20, 17}));
  EXPECT_TRUE(cooking.seat(7, 1, 20));
  receive(230033, R"({"rs": 0, "activityId": 7, "pos": 1, "typeId": 20})");
  EXPECT_EQ(cooking.getGuests(7), std::vector{17});
  EXPECT_EQ(cooking.getCookFreeTime(7), 1);
  EXPECT_TRUE(cooking.toast(7, CookingProxy::FREE));
  receive(230034, R"({"rs": 0, "info": [{"pos": 1, "typeId": 20, "fidelity": 1}], "integral": 10})");
  EXPECT_EQ(cooking.getCookFreeTime(7), 0);
  EXPECT_EQ(cooking.recordOf(7).seat(1).fidelity, 1);
  set(PlayerPowerDefine::POWER_vipLevel, 1);
  EXPECT_EQ(badge(), 1);  // nobles have another free cup
}

// What was won flies into the bag when no screen shows it.
TEST_F(LotteriesTest, whatWasWonIsSeenWithoutItsScreen) {
  const struct {
    int uitype;
    std::function<bool()> ask;
    int command;
    std::string answer;
  } draws[] = {
      {ActivityDefine::LIMIT_SMASHEGG_ID, [] { return proxy<SmashEggProxy>().smash(7, 1); }, 230030,
       R"("rewardList": [{"power": 401, "typeid": 3134, "num": 2}])"},
      {ActivityDefine::LIMIT_CHANGELUCK_ID, [] { return proxy<ChangeLuckProxy>().draw(7, 1); }, 230059,
       R"("rewardId": 1, "fortuneInfo": {"id": 7})"},
      {ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID, [] { return proxy<TurnTableProxy>().spin(7, 1); }, 230022,
       R"("rewards": [1])"},
      {ActivityDefine::LIMIT_ACTION_LABA_ID, [] { return proxy<LabaProxy>().draw(7, LabaInfo::ONE); }, 230003,
       R"("labaInfo": {"activityId": 7, "type": 2, "rewardgroupId": 5})"},
      {ActivityDefine::LIMIT_SPRING_SQUIB_ID, [] { return proxy<SquibProxy>().kindle(7, 1); }, 230026,
       R"("activityId": 7)"},
  };
  for (const auto& draw : draws) {
    SCOPED_TRACE(draw.command);
    begin(draw.uitype);
    ui_->animations.clear();
    EXPECT_TRUE(draw.ask());
    receive(draw.command, R"({"rs": 0, )" + draw.answer + "}");
    ASSERT_EQ(ui_->animations.size(), 1u);
    EXPECT_FALSE(ui_->animations[0].rewards.empty());
  }
}

}  // namespace
