// The bag's model: what it lists, what using, buying and composing change, and how new things are shown.
#include <climits>

#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;

// Rows of ItemConfig.
constexpr int kSmallSilver = 1034, kSilver = 1035, kLargeSilver = 1036;  // bags with 2,000, 10,000 and 50,000
constexpr int kWoodenChest = 2048;
constexpr int kTruce = 3121;  // nobody can attack the player for 4 hours
constexpr int kTornPage = 3401;
constexpr int kArtManual = 4012, kCommandToken = 4013, kSearchToken = 4014, kFeastToken = 4042;
constexpr int kIronFilings = 4018;
constexpr int kHalfTally = 4061, kTally = 4063;
constexpr int kUnknownItem = 987654;

class BagTest : public CityTest {
 protected:
  // The player logs in and holds just these.
  static void logInWithItems(const std::vector<std::pair<int, int>>& typesAndCounts) {
    Json items = Json::array();
    for (auto [type, count] : typesAndCounts) items.push_back({{"typeid", type}, {"num", count}});
    receive(LOGIN_SNAPSHOT, Json{{"itemList", items}});
  }
  static std::vector<int> typesOf(const std::vector<ItemProxy::Entry>& entries) {
    std::vector<int> types;
    for (const ItemProxy::Entry& entry : entries) types.push_back(entry.serverData.typeid_);
    return types;
  }
};

TEST_F(BagTest, listsItemsInTheOrderOfTheirTable) {
  logInWithItems({{kSmallSilver, 3}, {kTornPage, 9}, {kWoodenChest, 1}, {kIronFilings, 4}, {kUnknownItem, 2}});

  EXPECT_THAT(typesOf(bag_.getAllItemList()), ElementsAre(kWoodenChest, kSmallSilver, kUnknownItem));
  constexpr int resources = 1, materials = 4;  // a ShowType
  EXPECT_THAT(typesOf(bag_.getItemByClassify(resources)), ElementsAre(kSmallSilver));
  EXPECT_THAT(typesOf(bag_.getItemByClassify(materials, ItemBagTypeConfig::PARTS_MASTERIAL_BAG)),
              ElementsAre(kIronFilings));

  constexpr int notHeld = 1;
  EXPECT_EQ(bag_.getItemNumByType(kTornPage), 9);
  EXPECT_EQ(bag_.getItemNumByType(notHeld), 0);

  logInWithItems({{kSmallSilver, 2}});
  EXPECT_THAT(typesOf(bag_.getAllItemList()), ElementsAre(kSmallSilver)) << "the rest was used up without a link";
}

TEST_F(BagTest, tellsWhichItemsWereAddedChangedAndUsedUp) {
  logInWithItems({{kSmallSilver, 3}, {kSearchToken, 1}});
  EventCounter changed(AppEvent::PROXY_ITEMINFO_UPDATE);
  EventCounter coinsChanged(AppEvent::PROXY_ITEM_COIN_COUNT_UPDATE);

  bag_.updateItemInfos(
      {{kSmallSilver, 5}, {kSilver, 1}, {kSilver, 2}, {kSearchToken, 0}, {kFeastToken, 0}, {kLargeSilver, -7}});

  EXPECT_THAT(changed.last.updateItemIdList, ElementsAre(kSmallSilver, kSilver));
  EXPECT_THAT(changed.last.addItemIdList, ElementsAre(kSilver));
  EXPECT_THAT(changed.last.removeItemIdList, ElementsAre(kSearchToken, kFeastToken, kLargeSilver));
  EXPECT_EQ(coinsChanged.times, 2);
  EXPECT_EQ(bag_.getItemNumByType(kSilver), 2);
  EXPECT_EQ(bag_.getItemNumByType(kLargeSilver), 0);
}

TEST_F(BagTest, usingBuyingAndComposingChangeWhatThePlayerHas) {
  logIn();
  const int64_t silverBefore = attribute(Power::POWER_tael);

  bag_.useItem({kSilver, 2});
  passTime(0.2);
  EXPECT_EQ(bag_.getItemNumByType(kSilver), 10);
  EXPECT_EQ(attribute(Power::POWER_tael), silverBefore + 20000);
  ASSERT_FALSE(ui_->animations.empty());
  EXPECT_THAT(ui_->animations.back().rewards,
              ElementsAre(RewardItem{GamePowerConfig::Resource, Power::POWER_tael, 20000}));

  bag_.useItem({kSilver, 11});
  EXPECT_EQ(awaitMessage(), "道具数量不足");

  constexpr int manuals = 20;  // a row of ShopConfig, which sells them at 9 gold each
  bag_.buyGoods(manuals, 3);
  passTime(0.2);
  EXPECT_EQ(awaitMessage(), "购买成功！");
  EXPECT_EQ(bag_.getItemNumByType(kArtManual), 15);
  EXPECT_EQ(attribute(Power::POWER_gold), 5000 - 27);

  bag_.buyGoods(manuals, 10000);
  EXPECT_EQ(awaitMessage(), "元宝不足");

  EXPECT_EQ(bag_.composeMsg(kHalfTally, 3), "是否用2个破损的虎符合成1个虎符？");
  bag_.compose(kHalfTally);
  passTime(0.2);
  EXPECT_EQ(bag_.getItemNumByType(kHalfTally), 1);
  EXPECT_EQ(bag_.getItemNumByType(kTally), 2);
  EXPECT_FALSE(bag_.composeMsg(kHalfTally, 1));
}

TEST_F(BagTest, aResourceBoughtWhereItIsShortIsUsedAtOnce) {
  logIn();
  const int64_t stoneBefore = attribute(Power::POWER_stones);

  constexpr int bagOfStone = 16;  // a row of FillListConfig
  bag_.buyResource(bagOfStone);
  passTime(0.2);

  EXPECT_EQ(attribute(Power::POWER_stones), stoneBefore + 50000);
}

TEST_F(BagTest, anItemCoolsDownBetweenTwoUses) {
  constexpr int truces = 1;  // a group of items that cool down together
  logIn();
  EXPECT_FALSE(bag_.getCDGroup(truces).allTime);

  bag_.useItem({kTruce, 1});
  passTime(0.2);
  EXPECT_EQ(bag_.getCDGroup(truces).remainTime, 600);
  EXPECT_EQ(bag_.getCDGroup(truces).allTime, 600);

  bag_.useItem({kTruce, 1});
  EXPECT_EQ(awaitMessage(), "该道具冷却中");

  passTime(601);
  EXPECT_EQ(bag_.getCDGroup(truces).remainTime, 0);
  bag_.useItem({kTruce, 1});
  passTime(0.2);
  EXPECT_EQ(bag_.getItemNumByType(kTruce), 0);
}

TEST_F(BagTest, movesTheCity) {
  logIn();
  EventCounter moved(AppEvent::PROXY_BAG_CHANGEPOINT);

  bag_.moveCity();
  passTime(0.2);

  EXPECT_EQ(role_.getWorldTilePos(), (WorldTile{moved.last.x, moved.last.y}));
  EXPECT_NE(moved.last.x, 0);
}

// ---- deliveries: the server tells how much the player has by now, and the client shows what is new

TEST_F(BagTest, aDeliveryShowsOnlyWhatHasGrown) {
  constexpr int infantry = 101;
  auto listOf = [](int type, int num) { return Json::array({Json{{"typeid", type}, {"num", num}}}); };
  const Json attributes = attributeRecords({{Power::POWER_tael, 100}, {Power::POWER_iron, 100}});
  receive(LOGIN_SNAPSHOT, Json{{"itemList", listOf(kCommandToken, 3)},
                               {"soldierList", listOf(infantry, 50)},
                               {"actorInfo", {{"attrInfos", attributes}}}});
  EventCounter booked(AppEvent::PROXY_UPDATE_BUFF_NUM);

  const std::string delivery = Json{{"itemList", listOf(kCommandToken, 5)},
                                    {"soldierList", listOf(infantry, 40)},
                                    {"diffs", attributeRecords({{Power::POWER_tael, 150}, {Power::POWER_iron, 50}})}}
                                   .dump();
  receive(THINGS_DELIVERED, delivery);
  ASSERT_EQ(ui_->animations.size(), 1u);
  EXPECT_EQ(ui_->animations[0].type, GainAnimation::GetGoodsEffect);
  EXPECT_THAT(ui_->animations[0].rewards, ElementsAre(RewardItem{GamePowerConfig::Item, kCommandToken, 2},
                                                      RewardItem{GamePowerConfig::Resource, Power::POWER_tael, 50}));
  EXPECT_EQ(bag_.getItemNumByType(kCommandToken), 5);
  EXPECT_EQ(role_.getRolePowerValue(GamePowerConfig::Soldier, infantry), 40);
  EXPECT_EQ(attribute(Power::POWER_iron), 50);
  EXPECT_EQ(booked.times, 1);

  receive(THINGS_DELIVERED, delivery);
  EXPECT_EQ(ui_->animations.size(), 1u) << "the same totals are no gain";
}

// Experience counts anew with each level.
TEST_F(BagTest, aDeliveryThatRaisesTheLevelShowsAllExperience) {
  auto neededFor = [](int level) { return ConfigDataManager::find(ConfigData::CommanderConfig, level).num("exp"); };
  const Json before = attributeRecords({{Power::POWER_level, 3}, {Power::POWER_exp, 100}});
  const Json after = attributeRecords({{Power::POWER_exp, 50}, {Power::POWER_level, 5}});
  receive(LOGIN_SNAPSHOT, Json{{"actorInfo", {{"attrInfos", before}}}});

  receive(THINGS_DELIVERED, Json{{"diffs", after}});

  const int64_t gained = neededFor(3) + neededFor(4) + 50 - 100;
  ASSERT_FALSE(ui_->animations.empty());
  EXPECT_THAT(ui_->animations[0].rewards, ElementsAre(RewardItem{GamePowerConfig::Resource, Power::POWER_exp, gained}));
}

TEST_F(BagTest, aDeliveryIsShownAsItsSourceWants) {
  const struct {
    int source;  // `gettype`
    std::vector<GainAnimation::Type> shown;
  } cases[] = {{1, {GainAnimation::BagFreshFly}},
               {2, {GainAnimation::GetPropAnimation}},
               {4, {}},
               {58, {GainAnimation::GuideRewardEffect}},
               {77777, {GainAnimation::GetGoodsEffect}}};
  int held = 0;
  for (const auto& [source, shown] : cases) {
    ui_->animations.clear();
    ++held;
    const Json tokens{{"typeid", kCommandToken}, {"num", held}};
    receive(THINGS_DELIVERED, Json{{"itemList", Json::array({tokens})}, {"gettype", source}});

    std::vector<GainAnimation::Type> types;
    for (const GainAnimation& animation : ui_->animations) types.push_back(animation.type);
    EXPECT_EQ(types, shown) << source;
    EXPECT_EQ(bag_.getItemNumByType(kCommandToken), held);
  }
}

TEST_F(BagTest, aDeliveryOfAttributesDoesNotTouchTheBag) {
  logIn();
  EventCounter itemsChanged(AppEvent::PROXY_ITEMINFO_UPDATE);

  receive(THINGS_DELIVERED, Json{{"diffs", attributeRecords({{Power::POWER_tael, 150}})}});
  passTime(0.1);

  EXPECT_EQ(itemsChanged.times, 0);
}

// ---- badges

TEST_F(BagTest, badgesAreRecountedOnceHoweverOftenTheBagChanges) {
  auto& badges = proxy<RedPointProxy>();
  logIn();
  badges.setToolbarRedPonintInfo();
  passTime(0.1);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::MAIL), 2 + 8) << "letters and reports";
  EXPECT_EQ(badges.getRedPointNum(RedPointType::PUB), 1 + 3 + 1) << "free draws, search tokens and feast tokens";
  const int usable = badges.getRedPointNum(RedPointType::BAG);
  EXPECT_GT(usable, 20);

  EventCounter changed(AppEvent::PROXY_REDPOINT_UPDATE);
  bag_.updateItemInfos({{kSmallSilver, 0}, {kSearchToken, 9}});
  bag_.updateItemInfos({{kSilver, 0}});
  EXPECT_EQ(changed.times, 0);
  passTime(0.1);
  EXPECT_EQ(changed.times, 1);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::BAG), usable - 2);

  role_.setRoleAttrValue(Power::POWER_level, 0);
  badges.recount(RedPointType::PUB);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::PUB), 0) << "the tavern isn't open yet";
}

TEST_F(BagTest, absurdNumbersFromTheServerLeaveBadgesSound) {
  auto& badges = proxy<RedPointProxy>();
  auto badgeWithFreeDraws = [&badges](const Json& freeDraws) {
    const Json actor{{"tanbaoFrees", freeDraws}, {"attrInfos", attributeRecords({{Power::POWER_level, 60}})}};
    receive(LOGIN_SNAPSHOT, Json{{"actorInfo", actor}});
    badges.recount(RedPointType::PUB);
    return badges.getRedPointNum(RedPointType::PUB);
  };

  EXPECT_EQ(badgeWithFreeDraws({INT_MAX, 92}), INT_MAX);
  EXPECT_EQ(badgeWithFreeDraws(Json::array({-5})), 0);
}

TEST_F(BagTest, badgesCountLimitedActivitiesWhileTheyRun) {
  constexpr int running = 7, neverAnnounced = 8;
  auto& badges = proxy<RedPointProxy>();
  GameConfig::run().serverTime = 1000;
  receive(LOGIN_SNAPSHOT, R"({"limitActivitys": [{"activityId": 7, "endTime": 2000, "uitype": 123, "effectId": 1}]})");

  badges.setRedPoint(running, 3);
  badges.setRedPoint(neverAnnounced, 5);
  EXPECT_EQ(badges.getAllLimitRedNum(), 3);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::LIMIT_ACTIVITY), 3);

  GameConfig::run().serverTime = 2000;
  EXPECT_EQ(badges.getAllLimitRedNum(), 0);
}

}  // namespace
