// What recharging earns, and what the activities sell.
#include "framework/config_reload.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/activity_shop_proxy.h"
#include "game/proxy/events/charge_share_proxy.h"
#include "game/proxy/events/day_recharge_proxy.h"
#include "game/proxy/events/recharge_rebate_proxy.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/events/red_packet_proxy.h"
#include "game/proxy/events/vip_box_proxy.h"
#include "game/proxy/events/vip_rebate_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/trade/gift_bag_proxy.h"
#include "game/proxy/trade/vip_supply_proxy.h"
#include "game/receive.h"
#include "server/world.h"
#include "support/data_folder.h"

namespace {

// Activities of the stand-in server.
constexpr int kVipBoxes = 804, kRebates = 806, kAwards = 808, kDayRecharge = 816, kWheel = 821;

class RechargeTest : public CityTest {
 protected:
  // The stand-in server takes a gift code for a payment.
  void pay(int yuan) {
    EXPECT_TRUE(proxy<ActivityProxy>().redeem("pay" + std::to_string(yuan)));
    passTime(0.3);
  }
  // `activity` is a limited one that runs. `more` are further fields of the login snapshot: R"("list": [])".
  void logInWithActivity(const std::string& activity, const std::string& more = {}) {
    if (!GameConfig::run().isConnected) connect();
    receive(LOGIN_SNAPSHOT, R"({"limitActivitys": [)" + activity + "]" + (more.empty() ? "" : ", " + more) + "}");
  }
  static int badge(int activityId) { return proxy<RedPointProxy>().getRedPointById(activityId); }
};

TEST_F(RechargeTest, aPaidOrderCountsInAllActivitiesAboutRecharges) {
  server_.play("newcomer");
  logIn();
  const auto& activities = proxy<ActivityProxy>();
  const int64_t goldBefore = attribute(Power::POWER_gold);
  const int64_t experienceBefore = attribute(Power::POWER_vipExp);
  EXPECT_TRUE(activities.isFirstCharge());
  EXPECT_TRUE(role_.isDoubleByLimit(30));
  EXPECT_FALSE(proxy<DayRechargeProxy>().isCharged(1));

  pay(30);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore + 600);
  EXPECT_EQ(attribute(Power::POWER_vipExp), experienceBefore + 300);
  EXPECT_EQ(attribute(Power::POWER_today_charge), 300);
  EXPECT_FALSE(role_.isDoubleByLimit(30));
  EXPECT_FALSE(activities.isFirstCharge());
  EXPECT_TRUE(proxy<DayRechargeProxy>().isCharged(1));
  EXPECT_EQ(proxy<VipRebateProxy>().recordOf(kRebates).num, 300);
  EXPECT_EQ(badge(kRebates), 2);
  EXPECT_EQ(badge(kAwards), 1);

  pay(30);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore + 600 + 330) << "only the first order brings double the gold";
}

TEST_F(RechargeTest, missedDaysCanBeMadeUpFor) {
  logIn();
  auto& recharge = proxy<DayRechargeProxy>();
  EXPECT_EQ(recharge.getMissedDays(), 0) << "the activity has only begun";

  for (int day = 0; day < 2; ++day) {
    server_.beginDay();
    passTime(0.5);
  }
  const int64_t goldBefore = attribute(Power::POWER_gold);
  EXPECT_EQ(recharge.getMissedDays(), 2);
  EXPECT_EQ(recharge.getCatchUpPrice(), 400);

  EXPECT_TRUE(recharge.catchUp());
  EXPECT_FALSE(recharge.catchUp()) << "the player would pay twice";
  EXPECT_EQ(awaitMessage(), "补签成功");
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore - 400);
  EXPECT_EQ(recharge.getMissedDays(), 0);
  EXPECT_EQ(badge(kDayRecharge), 0);

  pay(30);
  EXPECT_EQ(badge(kDayRecharge), 1);
  constexpr int chestForThreeDays = 1;  // a row of DayRewardConfig
  recharge.take({chestForThreeDays});
  EXPECT_EQ(awaitMessage(), "领取成功");
  EXPECT_EQ(badge(kDayRecharge), 0);

  receive(SystemProxy::NEW_DAY, "{}");
  EXPECT_EQ(recharge.getDayRechargeInfos().nowDay, 4);
  EXPECT_FALSE(recharge.isCharged(4)) << "yesterday's recharge is not today's";
  EXPECT_EQ(proxy<VipRebateProxy>().recordOf(kRebates).num, 0);
}

// The answer for the large rebate names no step. Here the only step has no number either, and must not be taken for it.
TEST_F(RechargeTest, theLargeRebateIsTakenWhateverStepsThereAre) {
  constexpr int activity = 4;
  logInWithActivity(R"({"activityId": 4, "uitype": 106, "endTime": 9999999999})",
                    R"("vipgoInfoData": [{"activityid": 4, "vipgoinfo": [{"isGet": 0}]}])");

  EXPECT_TRUE(proxy<VipRebateProxy>().take(activity, 1));
  receive(VipRebateProxy::TAKE_REBATE, R"({"rs": 0, "allnumGet": 1})");

  EXPECT_EQ(proxy<VipRebateProxy>().recordOf(activity).allnumGet, 1);
}

TEST_F(RechargeTest, theWheelPaysOnceItsTargetIsReached) {
  logIn();
  auto& rebate = proxy<RechargeRebateProxy>();
  pay(6);
  EXPECT_EQ(rebate.recordOf(kWheel).currentGold, 0) << "the wheel was not turned yet";

  rebate.turn(kWheel);
  passTime(0.2);
  const RechargeRebateInfo drawn = rebate.recordOf(kWheel);
  EXPECT_EQ(drawn.freeTime, 1);
  ASSERT_EQ(drawn.condition, 300);
  EXPECT_EQ(badge(kWheel), 0);

  pay(30);
  EXPECT_EQ(badge(kWheel), 1);
  const int64_t goldBefore = attribute(Power::POWER_gold);
  rebate.take(kWheel);
  passTime(0.2);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore + drawn.condition * drawn.rebate / 100);
  EXPECT_EQ(rebate.recordOf(kWheel).condition, 0);
  EXPECT_EQ(badge(kWheel), 0);
}

TEST_F(RechargeTest, coinsPayAPartOfTheRedPacketsOffer) {
  constexpr int activity = 3;
  auto& packets = proxy<RedPacketProxy>();
  auto setCoins = [](int coins) {
    const Json record{{"id", activity}, {"num", coins}};
    receive(RedPacketProxy::COINS_CHANGED, Json{{"redBagInfo", record}});
  };

  const struct {
    int offer;  // a row of RedBagConfig: the first costs 3000, the second 300
    int coins;  // that the player holds
    int gold;   // that he still has to pay
  } cases[] = {{1, 0, 3000},   {1, 1000, 2000}, {1, 2699, 301}, {1, 2700, 300},
               {1, 9000, 300}, {2, 239, 61},    {2, 240, 60}};
  for (auto [offer, coins, gold] : cases) {
    logInWithActivity(R"({"activityId": 3, "uitype": 103, "endTime": 9999999999, "effectId": )" +
                      std::to_string(offer) + "}");
    setCoins(coins);
    EXPECT_EQ(packets.goldFor(activity), gold) << offer << " " << coins;
  }

  setCoins(250);
  EXPECT_TRUE(packets.buy(activity));
  receive(RedPacketProxy::BUY, R"({"rs": 0})");
  EXPECT_EQ(packets.recordOf(activity).num, 10);

  receive(RedBagProxy::GRAB_SERVERS_PACKET, R"({"rs": 0, "bagid": 3, "getMoney": 40})");
  EXPECT_EQ(packets.recordOf(activity).num, 50);
}

TEST_F(RechargeTest, eachSharedPackageIsThereOnce) {
  constexpr int activity = 2;
  logInWithActivity(R"({"activityId": 2, "uitype": 102, "endTime": 9999999999})");
  auto& shares = proxy<LegionShareProxy>();
  auto receivePackages = [] {
    receive(LegionShareProxy::GET_PACKAGES, R"({"legionShareInfo": [{"id": 6, "player": "关羽", "timeLeft": 60},
                                                  {"id": 6, "player": "张飞", "timeLeft": 900}]})");
  };
  receivePackages();
  receivePackages();  // the client has asked twice, since two lists of activities came before the first answer
  ASSERT_EQ(shares.count(), 2);
  EXPECT_EQ(badge(activity), 2);

  EXPECT_TRUE(shares.take(shares.returnInfo()->at(1).pos));
  EXPECT_FALSE(shares.take(shares.returnInfo()->at(0).pos));
  receive(LegionShareProxy::TAKE_PACKAGE, R"({"result": 0})");
  ASSERT_EQ(shares.count(), 1);
  EXPECT_EQ(shares.returnInfo()->at(0).player, "关羽");
  EXPECT_EQ(badge(activity), 1);

  EXPECT_TRUE(shares.take(shares.returnInfo()->at(0).pos));
  receive(LegionShareProxy::TAKE_PACKAGE, R"({"result": -1})");
  EXPECT_EQ(shares.count(), 1);
  EXPECT_EQ(ui_->messages.back(), "该礼包已失效");
}

// A package waits for two hours at most, so those of yesterday are gone.
TEST_F(RechargeTest, otherMembersGoOnSharing) {
  constexpr int64_t aDay = 86'400;
  World world("veteran");
  world.setClock(world.now() + aDay);
  EXPECT_FALSE(world.ask(LegionShareProxy::GET_PACKAGES, {})["legionShareInfo"].empty());
}

TEST_F(RechargeTest, couponsAndStockAreAsTheServerToldThemLast) {
  constexpr int activity = 5;
  logInWithActivity(R"({"activityId": 5, "uitype": 113, "endTime": 9999999999, "effectId": 1})");
  auto& shop = proxy<ActivityShopProxy>();
  auto market = [&shop] { return shop.getSeller(activity, ShopSeller::BLACK_MARKET); };
  // `more` are further fields of the market's record.
  auto receiveMarket = [](int state, const std::string& more = {}) {
    receive(ActivityShopProxy::GET_BLACK_MARKET,
            R"({"rs": 0, "blackMarketInfo": [{"typeId": 1, "type": 2, "remainTime": 50, "state": )" +
                std::to_string(state) + more + "}]}");
  };

  receiveMarket(ShopSeller::COUPONS);
  EXPECT_TRUE(shop.scratch(activity));
  EXPECT_FALSE(shop.scratch(activity)) << "the finger goes on, but the first request has no answer yet";
  receive(ActivityShopProxy::SCRATCH, R"({"rs": -1, "typeId": 1})");
  EXPECT_FALSE(market().coupons);

  EXPECT_TRUE(shop.scratch(activity)) << "after a refusal the card can be scratched again";
  receive(ActivityShopProxy::SCRATCH, R"({"rs": 0, "typeId": 1, "coupons": 0})");
  EXPECT_EQ(market().coupons, 0);
  EXPECT_FALSE(shop.scratch(activity));

  receiveMarket(ShopSeller::OPEN, R"(, "coupons": 30)");
  receiveMarket(ShopSeller::OPEN);
  EXPECT_EQ(market().coupons, 30) << "the last message told of no coupons";

  shop.endRequests();  // as when the link is lost, perhaps after a purchase that has taken the coupons
  receiveMarket(ShopSeller::OPEN);
  EXPECT_FALSE(market().coupons);
  receiveMarket(ShopSeller::CLOSED);
  EXPECT_FALSE(market().coupons);

  receive(ActivityShopProxy::GET_SPECIAL, R"({"rs": 0, "shoperInfos": [{"activityId": 5, "remainTime": 9,
                           "itemInfos": [{"shopItemCfgId": 70, "num": 8}, {"shopItemCfgId": 68, "num": 4},
                                         {"shopItemCfgId": 9999, "num": 1}]}]})");
  EXPECT_EQ(shop.getSeller(activity, ShopSeller::SPECIAL).itemInfoList.size(), 2u)
      << "the tables have no price for the third";

  EventCounter result(AppEvent::PROXY_ACTIVITY_SHOP_BUY_RESULT);
  receive(ActivityShopProxy::BUY_SPECIAL, R"({"rs": -2, "activityId": 5, "goodsId": 70, "num": 3})");
  EXPECT_EQ(result.last.stock, 3);
  EXPECT_EQ(shop.getSeller(activity, ShopSeller::SPECIAL).itemInfoList[1].num, 3);
  receive(ActivityShopProxy::BUY_SPECIAL, R"({"rs": -3, "activityId": 5, "goodsId": 70, "num": 0})");
  EXPECT_EQ(result.times, 1);
}

TEST_F(RechargeTest, packsAreShownInTheirOrderUntilTheyAreSoldOut) {
  receive(LOGIN_SNAPSHOT, R"({"giftBagDataInfo": {"giftBagInfos": [
      {"activityDbId": 1, "startTime": 50, "sort": 2, "buyLimit": 2}, {"activityDbId": 2, "startTime": 50, "sort": 1},
      {"activityDbId": 3, "startTime": 20}, {"activityDbId": 4, "startTime": 60}, {"activityDbId": 5, "startTime": 70},
      {"activityDbId": 6, "startTime": 80}]}})");
  auto shownPacks = [] {
    std::vector<int> ids;
    for (const GiftBagInfo& pack : proxy<GiftBagProxy>().getGiftBagFilterInfos()) ids.push_back(pack.activityDbId);
    return ids;
  };
  EXPECT_EQ(shownPacks(), std::vector({3, 2, 1, 4, 5}));

  receive(GiftBagProxy::PACK_CHANGED,
          R"({"giftBagInfo": {"activityDbId": 1, "startTime": 50, "sort": 2, "buyLimit": 2, "alreadyBuy": 1}})");
  receive(GiftBagProxy::PACK_CHANGED, R"({"giftBagInfo": {"activityDbId": 9, "buyLimit": 2, "alreadyBuy": 1}})");
  EXPECT_EQ(shownPacks(), std::vector({3, 2, 1, 4, 5}));

  receive(GiftBagProxy::PACK_CHANGED, R"({"giftBagInfo": {"activityDbId": 1, "buyLimit": 2, "alreadyBuy": 2}})");
  EXPECT_EQ(shownPacks(), std::vector({3, 2, 4, 5, 6}));
}

// The server doesn't answer for a pack that is sold out, and asking for its end again and again would close the link.
TEST_F(RechargeTest, theEndOfASoldOutPackIsNotAwaited) {
  logIn();
  receive(GiftBagProxy::GET_PACKS,
          R"({"giftBagDataInfo": {"giftBagInfos": [{"activityDbId": 77, "buyLimit": 1, "durationTime": 2}]}})");
  receive(GiftBagProxy::PACK_CHANGED, R"({"giftBagInfo": {"activityDbId": 77, "buyLimit": 1, "alreadyBuy": 1}})");

  passTime(8);

  EXPECT_EQ(std::ranges::count(takeSentCommands(), GiftBagProxy::GET_PACKS), 0);
}

// The client counts whole seconds: a countdown that begins late in one of them ends almost a second early. If it asked
// for the next pack at that moment, it would be told that 0 seconds are left, and wouldn't ask again.
TEST_F(RechargeTest, theNextPackComesEvenIfTheServerRoundsItsTimeDown) {
  logIn();
  const double lateInASecond = 0.9;
  passTime(lateInASecond - std::fmod(Clock::seconds(), 1));
  server_.answer(GiftBagProxy::GET_PACKS, R"({"giftBagDataInfo": {"nextOpenTime": 0}})");
  receive(GiftBagProxy::GET_PACKS, R"({"giftBagDataInfo": {"nextOpenTime": 5}})");
  passTime(5.5);

  server_.answer(GiftBagProxy::GET_PACKS,
                 R"({"giftBagDataInfo": {"giftBagInfos": [{"activityDbId": 7, "buyLimit": 1}]}})");
  passTime(5);
  EXPECT_EQ(proxy<GiftBagProxy>().getGiftBagFilterInfos().size(), 1u);
}

TEST_F(RechargeTest, boxesAreCountedByKindAndDay) {
  constexpr int bronze = 101, silver = 102;
  logIn();
  auto& boxes = proxy<VIPBoxProxy>();
  EXPECT_EQ(boxes.getTimes(kVipBoxes, bronze), 6) << "at VIP level 4";

  const int64_t goldBefore = attribute(Power::POWER_gold);
  EXPECT_TRUE(boxes.buy(kVipBoxes, bronze, 5));
  passTime(0.2);
  EXPECT_EQ(boxes.getTimes(kVipBoxes, bronze), 1);
  EXPECT_EQ(boxes.getTimes(kVipBoxes, silver), 3);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore - 5 * 68);

  boxes.buy(kVipBoxes, bronze, 2);
  passTime(0.2);
  EXPECT_EQ(boxes.getTimes(kVipBoxes, bronze), 1) << "two are more than the day allows";

  receive(SystemProxy::NEW_DAY, "{}");
  EXPECT_EQ(boxes.getTimes(kVipBoxes, bronze), 6);

  changeAttributes({{Power::POWER_vipLevel, 99}});
  EXPECT_EQ(boxes.getTimes(kVipBoxes, bronze), 17) << "as at the last level that the table has";

  // Tables are updated without the client's code: this one has a further level.
  std::string columns = R"("ID": "number", "type": "number")", row = "1, 101";
  for (int level = 0; level <= 16; ++level) {
    columns += fmt::format(R"(, "vip{}times": "number")", level);
    row += fmt::format(", {}", level + 2);
  }
  const DataFolder folder;
  Files::writeFile(folder / "excelConfig/VipBoxLimitConfig.json",
                   "{\"columns\": {" + columns + "}, \"rows\": [\n[" + row + "]\n]}");
  Files::searchFirst(folder / "");
  readTableAgain(ConfigData::VipBoxLimitConfig);
  EXPECT_EQ(boxes.getTimes(kVipBoxes, bronze), 18);
}

TEST_F(RechargeTest, theFirstVipLevelOpensTheSupply) {
  auto& supply = proxy<VipSupplyProxy>();
  receive(LOGIN_SNAPSHOT, R"({"vipSupplyInfo": {"remainingTime": 500, "receiveTimes": [0, 0, 0, 0, 0]}})");
  EXPECT_TRUE(supply.isOnOffer());
  EXPECT_EQ(supply.getReadyDays(), 0);

  passTime(501);
  EXPECT_FALSE(supply.isOnOffer()) << "its time is over, and the player hasn't reached the level";

  connect();
  changeAttributes({{Power::POWER_vipLevel, 1}});
  passTime(0.2);
  EXPECT_EQ(supply.getReadyDays(), 1);
  EXPECT_EQ(supply.getState(6), VipSupplyInfo::AHEAD) << "there are five days";
  supply.take(2);
  EXPECT_EQ(awaitMessage(), "领取成功");
  EXPECT_EQ(supply.getReadyDays(), 0);
}

}  // namespace
