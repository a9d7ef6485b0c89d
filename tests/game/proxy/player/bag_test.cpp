#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class BagTest : public CityTest {
 protected:
  static std::vector<int> ids(const std::vector<ItemProxy::Entry>& entries) {
    std::vector<int> all;
    for (const auto& entry : entries) all.push_back(entry.serverData.typeid_);
    return all;
  }
};

TEST_F(BagTest, listsWhatItHoldsInItsOrder) {
  receive(20000, R"({"itemList": [{"typeid": 1034, "num": 3}, {"typeid": 3401, "num": 9}, {"typeid": 2048, "num": 1},
                                  {"typeid": 4018, "num": 4}, {"typeid": 987654, "num": 2}]})");
  EXPECT_THAT(ids(bag_.getAllItemList()), ElementsAre(2048, 1034, 987654));  // unknown to the table, but held
  EXPECT_THAT(ids(bag_.getItemByClassify(1)), ElementsAre(1034));
  EXPECT_THAT(ids(bag_.getItemByClassify(4, ItemBagTypeConfig::PARTS_MASTERIAL_BAG)), ElementsAre(4018));
  EXPECT_EQ(bag_.getItemNumByType(3401), 9);
  EXPECT_EQ(bag_.getItemNumByType(1), 0);
  receive(20000, R"({"itemList": [{"typeid": 1034, "num": 2}]})");
  EXPECT_THAT(ids(bag_.getAllItemList()), ElementsAre(1034)) << "the rest was used up while the link was down";
}

TEST_F(BagTest, tellsWhatWasAddedChangedAndUsedUp) {
  receive(20000, R"({"itemList": [{"typeid": 1034, "num": 3}, {"typeid": 4014, "num": 1}]})");
  Heard changed(AppEvent::PROXY_ITEMINFO_UPDATE);
  Heard coins(AppEvent::PROXY_ITEM_COIN_COUNT_UPDATE);
  bag_.updateItemInfos({{1034, 5}, {1035, 1}, {1035, 2}, {4014, 0}, {4042, 0}, {1036, -7}});
  EXPECT_THAT(changed.last.updateItemIdList, ElementsAre(1034, 1035));
  EXPECT_THAT(changed.last.addItemIdList, ElementsAre(1035));
  EXPECT_THAT(changed.last.removeItemIdList, ElementsAre(4014, 4042, 1036));
  EXPECT_EQ(coins.times, 2);
  EXPECT_EQ(bag_.getItemNumByType(1035), 2);
  EXPECT_EQ(bag_.getItemNumByType(1036), 0);
}

TEST_F(BagTest, usesAndBuysAndComposes) {
  login();
  int64_t silver = attr(Power::POWER_tael);
  bag_.useItem({1035, 2});
  play(0.2);
  EXPECT_EQ(bag_.getItemNumByType(1035), 10);
  EXPECT_EQ(attr(Power::POWER_tael), silver + 20000);
  ASSERT_FALSE(ui_->animations.empty());
  EXPECT_THAT(ui_->animations.back().rewards,
              ElementsAre(RewardItem{GamePowerConfig::Resource, Power::POWER_tael, 20000}));
  bag_.useItem({1035, 11});
  EXPECT_EQ(said(), "道具数量不足");

  bag_.buyGoods(20, 3);  // books at 9 gold each
  play(0.2);
  EXPECT_EQ(said(), "购买成功！");
  EXPECT_EQ(bag_.getItemNumByType(4012), 15);
  EXPECT_EQ(attr(Power::POWER_gold), 5000 - 27);
  bag_.buyGoods(20, 10000);
  EXPECT_EQ(said(), "元宝不足");

  EXPECT_EQ(bag_.composeMsg(4061, 3), "是否用2个破损的虎符合成1个虎符？");
  bag_.compose(4061);
  play(0.2);
  EXPECT_EQ(bag_.getItemNumByType(4061), 1);
  EXPECT_EQ(bag_.getItemNumByType(4063), 2);
  EXPECT_FALSE(bag_.composeMsg(4061, 1));
}

TEST_F(BagTest, fillsUpAResourceThatIsShort) {
  login();
  int64_t stone = attr(Power::POWER_stones);
  bag_.buyResource(16);  // a bag of stone, which is opened at once
  play(0.2);
  EXPECT_EQ(attr(Power::POWER_stones), stone + 50000);
}

TEST_F(BagTest, waitsBetweenTwoUsesOfAGroup) {
  login();
  EXPECT_FALSE(bag_.getCDGroup(1).allTime);
  bag_.useItem({3121, 1});
  play(0.2);
  EXPECT_EQ(bag_.getCDGroup(1).remainTime, 600);
  EXPECT_EQ(bag_.getCDGroup(1).allTime, 600);
  bag_.useItem({3121, 1});
  EXPECT_EQ(said(), "该道具冷却中");
  play(601);
  EXPECT_EQ(bag_.getCDGroup(1).remainTime, 0);
  bag_.useItem({3121, 1});
  play(0.2);
  EXPECT_EQ(bag_.getItemNumByType(3121), 0);
}

TEST_F(BagTest, movesTheCity) {
  login();
  Heard moved(AppEvent::PROXY_BAG_CHANGEPOINT);
  bag_.moveCity();
  play(0.2);
  EXPECT_EQ(role_.getWorldTilePos(), (WorldTile{moved.last.x, moved.last.y}));
  EXPECT_NE(moved.last.x, 0);
}

// ---- deliveries

TEST_F(BagTest, showsWhatADeliveryAdds) {
  receive(20000, R"({"itemList": [{"typeid": 4013, "num": 3}], "soldierList": [{"typeid": 101, "num": 50}],
                     "actorInfo": {"attrInfos": [{"typeid": 201, "value": 100}, {"typeid": 202, "value": 100}]}})");
  Heard booked(AppEvent::PROXY_UPDATE_BUFF_NUM);
  const std::string lists = R"("itemList": [{"typeid": 4013, "num": 5}], "soldierList": [{"typeid": 101, "num": 40}],
                               "diffs": [{"typeid": 201, "value": 150}, {"typeid": 202, "value": 50}])";
  receive(20007, "{" + lists + "}");
  ASSERT_EQ(ui_->animations.size(), 1u);
  EXPECT_EQ(ui_->animations[0].type, GainAnimation::GetGoodsEffect);
  EXPECT_THAT(ui_->animations[0].rewards,
              ElementsAre(RewardItem{GamePowerConfig::Item, 4013, 2}, RewardItem{GamePowerConfig::Resource, 201, 50}));
  EXPECT_EQ(bag_.getItemNumByType(4013), 5);
  EXPECT_EQ(role_.getRolePowerValue(GamePowerConfig::Soldier, 101), 40);
  EXPECT_EQ(attr(202), 50);
  EXPECT_EQ(booked.times, 1);
  receive(20007, "{" + lists + "}");  // the same totals are no gain
  EXPECT_EQ(ui_->animations.size(), 1u);
}

// Experience counts anew with each level.
TEST_F(BagTest, showsAllExperienceOfADeliveryThatRaisesTheLevel) {
  auto needed = [](int level) { return ConfigDataManager::find(ConfigData::CommanderConfig, level).num("exp"); };
  receive(20000, R"({"actorInfo": {"attrInfos": [{"typeid": 110, "value": 3}, {"typeid": 101, "value": 100}]}})");
  receive(20007, R"({"diffs": [{"typeid": 101, "value": 50}, {"typeid": 110, "value": 5}]})");
  ASSERT_FALSE(ui_->animations.empty());
  EXPECT_THAT(ui_->animations[0].rewards,
              ElementsAre(RewardItem{GamePowerConfig::Resource, 101, needed(3) + needed(4) + 50 - 100}));
}

TEST_F(BagTest, showsADeliveryAsItsSourceWants) {
  const struct {
    int source;
    std::vector<GainAnimation::Type> shown;
  } cases[] = {{1, {GainAnimation::BagFreshFly}},
               {2, {GainAnimation::GetPropAnimation}},
               {4, {}},
               {58, {GainAnimation::GuideRewardEffect}},
               {77777, {GainAnimation::GetGoodsEffect}}};
  int num = 0;
  for (const auto& [source, shown] : cases) {
    ui_->animations.clear();
    receive(20007, R"({"itemList": [{"typeid": 4013, "num": )" + std::to_string(++num) + R"(}], "gettype": )" +
                       std::to_string(source) + "}");
    std::vector<GainAnimation::Type> types;
    for (const GainAnimation& one : ui_->animations) types.push_back(one.type);
    EXPECT_EQ(types, shown) << source;
    EXPECT_EQ(bag_.getItemNumByType(4013), num);
  }
}

// ---- badges

TEST_F(BagTest, countsBadgesAndTellsOnce) {
  auto& badges = proxy<RedPointProxy>();
  login();
  badges.setToolbarRedPonintInfo();
  play(0.1);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::MAIL), 2 + 8);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::PUB), 1 + 3 + 1);
  int usable = badges.getRedPointNum(RedPointType::BAG);
  EXPECT_GT(usable, 20);
  Heard changed(AppEvent::PROXY_REDPOINT_UPDATE);
  bag_.updateItemInfos({{1034, 0}, {4014, 9}});
  bag_.updateItemInfos({{1035, 0}});
  EXPECT_EQ(changed.times, 0);
  play(0.1);
  EXPECT_EQ(changed.times, 1);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::BAG), usable - 2);
  role_.setRoleAttrValue(Power::POWER_level, 0);
  badges.recount(RedPointType::PUB);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::PUB), 0);  // not open yet
}

TEST_F(BagTest, badgesCountWhateverTheServerSays) {
  auto& badges = proxy<RedPointProxy>();
  receive(20000, R"({"actorInfo": {"tanbaoFrees": [2147483647, 92], "attrInfos": [{"typeid": 110, "value": 60}]}})");
  badges.recount(RedPointType::PUB);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::PUB), INT_MAX);
  receive(20000, R"({"actorInfo": {"tanbaoFrees": [-5], "attrInfos": [{"typeid": 110, "value": 60}]}})");
  badges.recount(RedPointType::PUB);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::PUB), 0);
}

TEST_F(BagTest, countsLimitedActivitiesWhileTheyRun) {
  auto& badges = proxy<RedPointProxy>();
  GameConfig::run().serverTime = 1000;
  receive(20000, R"({"limitActivitys": [{"activityId": 7, "endTime": 2000, "uitype": 123, "effectId": 1}]})");
  badges.setRedPoint(7, 3);
  badges.setRedPoint(8, 5);  // this activity was never announced
  EXPECT_EQ(badges.getAllLimitRedNum(), 3);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::LIMIT_ACTIVITY), 3);
  GameConfig::run().serverTime = 2000;
  EXPECT_EQ(badges.getAllLimitRedNum(), 0);
}

TEST_F(BagTest, aDeliveryTellsOnlyThoseItBringsSomething) {
  login();
  Heard items(AppEvent::PROXY_ITEMINFO_UPDATE);
  receive(20007, R"({"diffs": [{"typeid": 201, "value": 150}]})");
  play(0.1);
  EXPECT_EQ(items.times, 0);
}

}  // namespace
