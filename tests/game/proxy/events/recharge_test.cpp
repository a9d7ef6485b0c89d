// What recharging earns, and what the activities sell: the models against the server's rules, and what rules alone
// don't show.
#include <filesystem>
#include <fstream>

#include "framework/config_reload.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/activity_shop_proxy.h"
#include "game/proxy/events/charge_share_proxy.h"
#include "game/proxy/events/day_recharge_proxy.h"
#include "game/proxy/events/emperor_award_proxy.h"
#include "game/proxy/events/recharge_rebate_proxy.h"
#include "game/proxy/events/red_packet_proxy.h"
#include "game/proxy/events/vip_box_proxy.h"
#include "game/proxy/events/vip_rebate_proxy.h"
#include "game/proxy/trade/gift_bag_proxy.h"
#include "game/proxy/trade/vip_supply_proxy.h"
#include "game/receive.h"
#include "platform/core/files.h"
#include "server/world.h"

namespace {

constexpr int kDayRecharge = 816, kAwards = 808, kRebates = 806, kWheel = 821;  // activities of the stand-in server

class RechargeTest : public CityTest {
 protected:
  void pay(const std::string& order) {
    EXPECT_TRUE(proxy<ActivityProxy>().redeem("pay" + order));
    passTime(0.3);
  }
  static int badge(int activityId) { return proxy<RedPointProxy>().getRedPointById(activityId); }
  void begin(const std::string& activities, const std::string& more = {}) {
    if (!GameConfig::run().isConnected) connect();
    receive(LOGIN_SNAPSHOT, R"({"limitActivitys": [)" + activities + "]" + (more.empty() ? "" : ", " + more) + "}");
  }
};

TEST_F(RechargeTest, aPaidOrderMovesAllThatCountsIt) {
  server_.play("newcomer");
  logIn();
  const auto& activities = proxy<ActivityProxy>();
  EXPECT_TRUE(activities.isFirstCharge());
  EXPECT_TRUE(role_.isDoubleByLimit(30));
  EXPECT_FALSE(proxy<DayRechargeProxy>().isCharged(1));
  int64_t gold = attribute(Power::POWER_gold);
  int64_t experience = attribute(Power::POWER_vipExp);
  pay("30");
  EXPECT_EQ(attribute(Power::POWER_gold), gold + 600);
  EXPECT_EQ(attribute(Power::POWER_vipExp), experience + 300);
  EXPECT_EQ(attribute(Power::POWER_today_charge), 300);
  EXPECT_FALSE(role_.isDoubleByLimit(30));
  EXPECT_FALSE(activities.isFirstCharge());
  EXPECT_TRUE(proxy<DayRechargeProxy>().isCharged(1));
  EXPECT_EQ(proxy<VipRebateProxy>().recordOf(kRebates).num, 300);
  EXPECT_EQ(badge(kRebates), 2);
  EXPECT_EQ(badge(kAwards), 1);
  pay("30");  // the bonus of the table from now on
  EXPECT_EQ(attribute(Power::POWER_gold), gold + 600 + 330);
}

TEST_F(RechargeTest, daysThatWereMissedAreMadeUpFor) {
  logIn();
  auto& recharge = proxy<DayRechargeProxy>();
  EXPECT_EQ(recharge.getMissedDays(), 0) << "the activity has only begun";
  for (int day = 0; day < 2; ++day) {
    server_.beginDay();
    passTime(0.5);
  }
  int64_t gold = attribute(Power::POWER_gold);
  EXPECT_EQ(recharge.getMissedDays(), 2);
  EXPECT_EQ(recharge.getCatchUpPrice(), 400);
  EXPECT_TRUE(recharge.catchUp());
  EXPECT_FALSE(recharge.catchUp());  // he would pay twice
  EXPECT_EQ(awaitMessage(), "补签成功");
  EXPECT_EQ(attribute(Power::POWER_gold), gold - 400);
  EXPECT_EQ(recharge.getMissedDays(), 0);
  EXPECT_EQ(badge(kDayRecharge), 0);
  pay("30");
  EXPECT_EQ(badge(kDayRecharge), 1);  // the chest for three days is ready
  recharge.take({1});
  EXPECT_EQ(awaitMessage(), "领取成功");
  EXPECT_EQ(badge(kDayRecharge), 0);

  // Yesterday's recharge is not today's.
  receive(30103, "{}");
  EXPECT_EQ(recharge.getDayRechargeInfos().nowDay, 4);
  EXPECT_FALSE(recharge.isCharged(4));
  EXPECT_EQ(proxy<VipRebateProxy>().recordOf(kRebates).num, 0);
}

TEST_F(RechargeTest, theLargeRebateIsTakenWhateverStepsThereAre) {
  begin(R"({"activityId": 4, "uitype": 106, "endTime": 9999999999})",
        R"("vipgoInfoData": [{"activityid": 4, "vipgoinfo": [{"isGet": 0}]}])");  // a step without its number
  EXPECT_TRUE(proxy<VipRebateProxy>().take(4, 1));
  receive(230021, R"({"rs": 0, "allnumGet": 1})");
  EXPECT_EQ(proxy<VipRebateProxy>().recordOf(4).allnumGet, 1);
}

TEST_F(RechargeTest, theWheelPaysOnceItsTargetIsReached) {
  logIn();
  auto& rebate = proxy<RechargeRebateProxy>();
  int64_t gold = attribute(Power::POWER_gold);
  pay("6");
  EXPECT_EQ(rebate.recordOf(kWheel).currentGold, 0);  // the wheel was not turned yet
  rebate.turn(kWheel);
  passTime(0.2);
  RechargeRebateInfo drawn = rebate.recordOf(kWheel);
  EXPECT_EQ(drawn.freeTime, 1);
  ASSERT_EQ(drawn.condition, 300);
  EXPECT_EQ(badge(kWheel), 0);
  pay("30");
  EXPECT_EQ(badge(kWheel), 1);
  gold = attribute(Power::POWER_gold);
  rebate.take(kWheel);
  passTime(0.2);
  EXPECT_EQ(attribute(Power::POWER_gold), gold + drawn.condition * drawn.rebate / 100);
  EXPECT_EQ(rebate.recordOf(kWheel).condition, 0);
  EXPECT_EQ(badge(kWheel), 0);
}

TEST_F(RechargeTest, coinsPayAPartOfTheRedPacketsOffer) {
  const struct {
    int effect, coins, gold;
  } cases[] = {{1, 0, 3000},   {1, 1000, 2000}, {1, 2699, 301}, {1, 2700, 300},
               {1, 9000, 300}, {2, 239, 61},    {2, 240, 60}};
  auto& packets = proxy<RedPacketProxy>();
  for (auto [effect, coins, gold] : cases) {
    begin(R"({"activityId": 3, "uitype": 103, "endTime": 9999999999, "effectId": )" + std::to_string(effect) + "}");
    receive(230015, R"({"redBagInfo": {"id": 3, "num": )" + std::to_string(coins) + "}}");  // no list had brought it
    EXPECT_EQ(packets.goldFor(3), gold) << effect << " " << coins;
  }
  // The coins of the activity where something was bought are used up, and what is grabbed counts.
  receive(230015, R"({"redBagInfo": {"id": 3, "num": 250}})");
  EXPECT_TRUE(packets.buy(3));
  receive(230016, R"({"rs": 0})");
  EXPECT_EQ(packets.recordOf(3).num, 10);
  receive(230018, R"({"rs": 0, "bagid": 3, "getMoney": 40})");
  EXPECT_EQ(packets.recordOf(3).num, 50);
}

TEST_F(RechargeTest, eachSharedPackageIsThereOnce) {
  begin(R"({"activityId": 2, "uitype": 102, "endTime": 9999999999})");
  auto& shares = proxy<LegionShareProxy>();
  auto list = [](int lasts) {
    receive(230005, R"({"legionShareInfo": [{"id": 6, "player": "关羽", "timeLeft": )" + std::to_string(lasts) +
                        R"(}, {"id": 6, "player": "张飞", "timeLeft": 900}]})");
  };
  list(60);
  list(60);  // two lists of activities came before the first answer
  ASSERT_EQ(shares.count(), 2);
  EXPECT_EQ(badge(2), 2);
  EXPECT_TRUE(shares.take(shares.returnInfo()->at(1).pos));
  EXPECT_FALSE(shares.take(shares.returnInfo()->at(0).pos));
  receive(230006, R"({"result": 0})");
  ASSERT_EQ(shares.count(), 1);
  EXPECT_EQ(shares.returnInfo()->at(0).player, "关羽");
  EXPECT_EQ(badge(2), 1);
  EXPECT_TRUE(shares.take(shares.returnInfo()->at(0).pos));
  receive(230006, R"({"result": -1})");
  EXPECT_EQ(shares.count(), 1);
  EXPECT_EQ(ui_->messages.back(), "该礼包已失效");
}

TEST_F(RechargeTest, matesGoOnSharing) {
  World world("veteran");
  world.setClock(world.now() + 86'400);
  EXPECT_FALSE(world.ask(230005, {})["legionShareInfo"].empty());
}

TEST_F(RechargeTest, aRefusedScratchCardCanBeScratchedAgain) {
  begin(R"({"activityId": 5, "uitype": 113, "endTime": 9999999999, "effectId": 1})");
  auto& shop = proxy<ActivityShopProxy>();
  auto market = [&shop] { return shop.getSeller(5, ShopSeller::BLACK_MARKET); };
  auto tell = [](int state, const std::string& coupons = {}) {
    receive(410001, R"({"rs": 0, "blackMarketInfo": [{"typeId": 1, "type": 2, "remainTime": 50, "state": )" +
                        std::to_string(state) + coupons + "}]}");
  };
  tell(ShopSeller::COUPONS);
  EXPECT_TRUE(shop.scratch(5));
  EXPECT_FALSE(shop.scratch(5));  // while the finger goes on
  receive(410004, R"({"rs": -1, "typeId": 1})");
  EXPECT_FALSE(market().coupons);
  EXPECT_TRUE(shop.scratch(5));
  receive(410004, R"({"rs": 0, "typeId": 1, "coupons": 0})");
  EXPECT_EQ(market().coupons, 0);
  EXPECT_FALSE(shop.scratch(5));
  tell(ShopSeller::OPEN, R"(, "coupons": 30)");
  tell(ShopSeller::OPEN);  // this message tells of no coupons
  EXPECT_EQ(market().coupons, 30);
  shop.endRequests();  // with the link, perhaps after a purchase that has taken them
  tell(ShopSeller::OPEN);
  EXPECT_FALSE(market().coupons);
  tell(ShopSeller::CLOSED);
  EXPECT_FALSE(market().coupons);

  // Each seller tells what is left of his goods.
  receive(230039, R"({"rs": 0, "shoperInfos": [{"activityId": 5, "remainTime": 9,
                      "itemInfos": [{"shopItemCfgId": 70, "num": 8}, {"shopItemCfgId": 68, "num": 4},
                                    {"shopItemCfgId": 9999, "num": 1}]}]})");
  EXPECT_EQ(shop.getSeller(5, ShopSeller::SPECIAL).itemInfoList.size(), 2u) << "the tables have no price for the third";
  EventCounter result(AppEvent::PROXY_ACTIVITY_SHOP_BUY_RESULT);
  receive(230040, R"({"rs": -2, "activityId": 5, "goodsId": 70, "num": 3})");
  EXPECT_EQ(result.last.stock, 3);
  EXPECT_EQ(shop.getSeller(5, ShopSeller::SPECIAL).itemInfoList[1].num, 3);
  receive(230040, R"({"rs": -3, "activityId": 5, "goodsId": 70, "num": 0})");
  EXPECT_EQ(result.times, 1);
}

TEST_F(RechargeTest, packsAreShownInTheirOrderUntilTheyAreSoldOut) {
  receive(LOGIN_SNAPSHOT, R"({"giftBagDataInfo": {"giftBagInfos": [
      {"activityDbId": 1, "startTime": 50, "sort": 2, "buyLimit": 2}, {"activityDbId": 2, "startTime": 50, "sort": 1},
      {"activityDbId": 3, "startTime": 20}, {"activityDbId": 4, "startTime": 60}, {"activityDbId": 5, "startTime": 70},
      {"activityDbId": 6, "startTime": 80}]}})");
  auto& packs = proxy<GiftBagProxy>();
  auto ids = [&packs] {
    std::vector<int> all;
    for (const GiftBagInfo& pack : packs.getGiftBagFilterInfos()) all.push_back(pack.activityDbId);
    return all;
  };
  EXPECT_EQ(ids(), std::vector({3, 2, 1, 4, 5}));
  receive(430000,
          R"({"giftBagInfo": {"activityDbId": 1, "startTime": 50, "sort": 2, "buyLimit": 2, "alreadyBuy": 1}})");
  receive(430000, R"({"giftBagInfo": {"activityDbId": 9, "buyLimit": 2, "alreadyBuy": 1}})");
  EXPECT_EQ(ids(), std::vector({3, 2, 1, 4, 5}));
  receive(430000, R"({"giftBagInfo": {"activityDbId": 1, "buyLimit": 2, "alreadyBuy": 2}})");
  EXPECT_EQ(ids(), std::vector({3, 2, 4, 5, 6}));
}

// The server doesn't answer for a pack that is sold out, and asking for its end again and again would close the link.
TEST_F(RechargeTest, aPackThatIsSoldOutHasNoEnd) {
  logIn();
  receive(430001, R"({"giftBagDataInfo": {"giftBagInfos": [{"activityDbId": 77, "buyLimit": 1, "durationTime": 2}]}})");
  receive(430000, R"({"giftBagInfo": {"activityDbId": 77, "buyLimit": 1, "alreadyBuy": 1}})");
  passTime(8);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 430001), 0);
}

TEST_F(RechargeTest, theNextPackComesEvenIfTheServerRoundsItsTimeDown) {
  logIn();
  passTime(0.9 - std::fmod(Clock::seconds(), 1));
  server_.answer(430001, R"({"giftBagDataInfo": {"nextOpenTime": 0}})");  // less than a second is left
  receive(430001, R"({"giftBagDataInfo": {"nextOpenTime": 5}})");
  passTime(5.5);
  server_.answer(430001, R"({"giftBagDataInfo": {"giftBagInfos": [{"activityDbId": 7, "buyLimit": 1}]}})");
  passTime(5);
  EXPECT_EQ(proxy<GiftBagProxy>().getGiftBagFilterInfos().size(), 1u);
}

TEST_F(RechargeTest, boxesAreCountedByKindAndDay) {
  logIn();
  auto& boxes = proxy<VIPBoxProxy>();
  constexpr int activity = 804;
  EXPECT_EQ(boxes.getTimes(activity, 101), 6);  // at VIP level 4
  int64_t gold = attribute(Power::POWER_gold);
  EXPECT_TRUE(boxes.buy(activity, 101, 5));
  passTime(0.2);
  EXPECT_EQ(boxes.getTimes(activity, 101), 1);
  EXPECT_EQ(boxes.getTimes(activity, 102), 3);
  EXPECT_EQ(attribute(Power::POWER_gold), gold - 5 * 68);
  boxes.buy(activity, 101, 2);
  passTime(0.2);
  EXPECT_EQ(boxes.getTimes(activity, 101), 1);
  receive(30103, "{}");
  EXPECT_EQ(boxes.getTimes(activity, 101), 6);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 114, "value": 99}]})");
  EXPECT_EQ(boxes.getTimes(activity, 101), 17) << "as at the last level that the table has";

  // Tables are updated without the client's code: this one has a further level.
  std::string columns = R"("ID": "number", "type": "number")", row = "1, 101";
  for (int level = 0; level <= 16; ++level) {
    columns += fmt::format(R"(, "vip{}times": "number")", level);
    row += fmt::format(", {}", level + 2);
  }
  const std::string folder = testing::TempDir() + "more_vip_levels/";
  std::filesystem::create_directories(folder + "excelConfig");
  std::ofstream(folder + "excelConfig/VipBoxLimitConfig.json")
      << "{\"columns\": {" << columns << "}, \"rows\": [\n[" << row << "]\n]}";
  Files::searchFirst(folder);
  readTableAgain(ConfigData::VipBoxLimitConfig);
  EXPECT_EQ(boxes.getTimes(activity, 101), 18);
}

TEST_F(RechargeTest, theFirstVipLevelOpensTheSupply) {
  receive(LOGIN_SNAPSHOT, R"({"vipSupplyInfo": {"remainingTime": 500, "receiveTimes": [0, 0, 0, 0, 0]}})");
  const auto& supply = proxy<VipSupplyProxy>();
  EXPECT_TRUE(supply.isOnOffer());
  EXPECT_EQ(supply.getReadyDays(), 0);
  passTime(501);
  EXPECT_FALSE(supply.isOnOffer()) << "its time is over, and he has reached no day of it";
  logIn();
  EXPECT_EQ(supply.getReadyDays(), 1);
  EXPECT_EQ(supply.getState(6), VipSupplyInfo::AHEAD);
  proxy<VipSupplyProxy>().take(2);
  EXPECT_EQ(awaitMessage(), "领取成功");
  EXPECT_EQ(supply.getReadyDays(), 0);
}

}  // namespace
