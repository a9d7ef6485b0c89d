#include "framework/config_data_manager.h"
#include "game/error_code_define.h"
#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using PayType = BuildingProxy::PayType;

class BuildingTest : public CityTest {};

TEST_F(BuildingTest, showsTheWholeCityAfterLogin) {
  logIn();
  EXPECT_EQ(city_.getCommandLv(), 16);
  EXPECT_EQ(city_.getAllOutdoorBuilding().size(), 15u);  // of the 42 slots those that this level opens
  EXPECT_EQ(city_.getBlankInfo().size(), 2u);
  EXPECT_EQ(buildingLevel(9, 3), 0);  // the second barracks: a place, not built on
  EXPECT_THAT(ui_->messages, IsEmpty());
  EXPECT_EQ(city_.buildingLvNum().running, 1);
  EXPECT_EQ(city_.buildingLvNum().next, (BuildingPos{4, 18}));
  EXPECT_EQ(city_.getBuildingUpReTime(4, 18), 240);
}

TEST_F(BuildingTest, upgradesAndIsConfirmedWhenTheTimeIsOver) {
  logIn();
  int64_t iron = attribute(Power::POWER_iron);
  EventCounter changed(AppEvent::PROXY_BUILDING_UPDATE);
  EventCounter up(AppEvent::BUILDING_LEVEL_UP);
  city_.upgrade({10, 4}, PayType::RESOURCE);
  passTime(0.2);
  Building ground = city_.getBuildingInfo(10, 4);
  int time = city_.getBuildingUpLevelTime(10, 8);
  EXPECT_EQ(ground->levelTime, time);
  EXPECT_LT(attribute(Power::POWER_iron), iron);
  EXPECT_EQ(changed.times, 1);
  Clock::step(time - 2);
  passTime(1);
  EXPECT_EQ(buildingLevel(10, 4), 8);
  passTime(2);
  EXPECT_EQ(buildingLevel(10, 4), 9);
  EXPECT_EQ(up.last.index, 4);
  EXPECT_EQ(ui_->messages.back(), TextWords::get(815, "校场", 9));
  EXPECT_EQ(ground->level, 9);  // the record that a panel may hold
}

TEST_F(BuildingTest, refusesWhatCantBeUpgraded) {
  logIn();
  auto refusal = [&](BuildingPos pos, PayType pay = PayType::RESOURCE) { return city_.isBuildingCanUpgrade(pos, pay); };
  EXPECT_EQ(refusal({4, 18}), ErrorCodeDefine::M100001_2);  // this one is being upgraded already
  EXPECT_EQ(refusal({13, 6}), ErrorCodeDefine::M100001_3);
  EXPECT_EQ(refusal({6, 2}), 0);
  role_.setRoleAttrValue(Power::POWER_iron, 100);
  EXPECT_EQ(refusal({6, 2}), ErrorCodeDefine::M100001_4);
  EXPECT_EQ(refusal({6, 2}, PayType::GOLD), 0);
  role_.setRoleAttrValue(Power::POWER_gold, 1);
  EXPECT_EQ(refusal({6, 2}, PayType::GOLD), ErrorCodeDefine::M100001_8);
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 9, "index": 2, "level": 16}]})");
  EXPECT_EQ(refusal({9, 2}), ErrorCodeDefine::M100001_5);  // needs the residence at 17
  city_.upgrade({9, 2}, PayType::RESOURCE);
  EXPECT_EQ(awaitMessage(), "前置建筑等级不足");
  EXPECT_THAT(takeSentCommands(), IsEmpty());

  EventCounter offer(AppEvent::PROXY_BUILDING_BUY_FIELD);
  role_.setRoleAttrValue(Power::POWER_buildsize, 1);
  city_.upgrade({6, 2}, PayType::RESOURCE);
  EXPECT_EQ(offer.times, 1);
  EXPECT_THAT(takeSentCommands(), IsEmpty());
  role_.setRoleAttrValue(Power::POWER_buildingBuff, 1);  // somebody helps for a while
  EXPECT_EQ(refusal({6, 2}, PayType::GOLD), ErrorCodeDefine::M100001_8);
}

TEST_F(BuildingTest, buildsOnAnEmptyFieldAndPullsItDown) {
  logIn();
  ASSERT_FALSE(city_.getBuildingInfo(5, 19));
  city_.upgrade({5, 19}, PayType::RESOURCE);
  passTime(0.2);
  EXPECT_FALSE(city_.getBuildingInfo(0, 19));
  EXPECT_EQ(buildingLevel(5, 19), 0);
  passTime(12);
  EXPECT_EQ(buildingLevel(5, 19), 1);
  EXPECT_EQ(ui_->messages.back(), TextWords::get(814, "采石场"));
  city_.demolish(19);
  passTime(0.2);
  EXPECT_FALSE(city_.getBuildingInfo(5, 19));
  EXPECT_EQ(buildingLevel(0, 19), 0);
  city_.demolish(1);
  EXPECT_EQ(awaitMessage(), "该建筑无法拆除");  // the mint
  server_.answer(280005, R"({"rs": -2})");
  city_.demolish(18);
  passTime(0.2);
  city_.cancelUpgrade({4, 18});
  passTime(0.2);
  EXPECT_TRUE(city_.upgrade({4, 18}, PayType::RESOURCE)) << "the refusal left the field as it was";
}

TEST_F(BuildingTest, cancelsAndSpeedsUp) {
  logIn();
  EventCounter changed(AppEvent::PROXY_BUILDING_MULT_UPDATE);
  city_.speedUpUpgrade({4, 18}, {SpeedUp::GOLD});  // the rest is within the free time
  passTime(0.2);
  EXPECT_EQ(buildingLevel(4, 18), 4);
  EXPECT_EQ(attribute(Power::POWER_gold), 5000);
  city_.upgrade({6, 2}, PayType::RESOURCE);
  passTime(0.2);
  int left = city_.getBuildingUpReTime(6, 2);
  int hours = bag_.getItemNumByType(3131);
  city_.speedUpUpgrade({6, 2}, {5, 1});  // the fourth of the list: an hour
  passTime(0.2);
  EXPECT_NEAR(city_.getBuildingUpReTime(6, 2), left - 3600, 1);
  EXPECT_EQ(bag_.getItemNumByType(3131), hours - 1);
  city_.cancelUpgrade({6, 2});
  passTime(0.2);
  EXPECT_EQ(city_.getBuildingUpReTime(6, 2), 0);
  EXPECT_EQ(buildingLevel(6, 2), 10);
  EXPECT_EQ(changed.times, 4);
  city_.cancelUpgrade({6, 2});
  EXPECT_EQ(awaitMessage(), "该建筑没有在升级");
}

TEST_F(BuildingTest, opensSlotsAndFunctionsWithTheCommandBuilding) {
  logIn();
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1, "level": 20, "levelTime": 30}]})");
  EXPECT_EQ(city_.getBlankInfo().size(), 5u);  // 21 and 22 in the fields, 3 for another farm
  passTime(31);
  EXPECT_EQ(buildingLevel(1, 1), 20);  // the server knows of no upgrade
}

TEST_F(BuildingTest, takesTheTimeThatAServerNames) {
  logIn();
  receive(280001, R"({"buildingShortInfos": [{"buildingType": 10, "index": 4, "rs": 0, "levelTime": 77}]})");
  EXPECT_EQ(city_.getBuildingUpReTime(10, 4), 77);
}

TEST_F(BuildingTest, confirmsTogetherWhatEndsTogetherAndWaitsForALateServer) {
  logIn();
  server_.answer(280002, R"({"buildingShortInfos": [{"buildingType": 4, "index": 18, "rs": -3, "levelTime": 30}]})");
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 6, "index": 2, "level": 10, "levelTime": 240}]})");
  passTime(240.5);
  EXPECT_TRUE(server_.wasSent(280002, R"({"buildingShortInfos": [{"buildingType": 4, "index": 18},
                                                                {"buildingType": 6, "index": 2}]})"));
  EXPECT_EQ(city_.getBuildingUpReTime(4, 18), 30);
  // An end that is confirmed twice counts once.
  for (int i = 0; i < 2; ++i) receive(280002, R"({"buildingShortInfos": [{"buildingType": 4, "index": 18, "rs": 0}]})");
  EXPECT_EQ(buildingLevel(4, 18), 4);
}

TEST_F(BuildingTest, anEmptyLotOfTheMintIsEmptyAgain) {
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 3},
    {"buildingType": 2, "index": 1, "level": 0, "levelTime": 9}, {"buildingType": 3, "index": 8, "levelTime": 9}]})");
  EventCounter emptied(AppEvent::BUILDING_GONE);
  receive(280003, R"({"rs": 0, "buildingType": 3, "index": 8})");
  EXPECT_EQ(buildingLevel(3, 8), 0);  // a field of another kind stays what it was to be
  EXPECT_EQ(emptied.times, 0);
  receive(280003, R"({"rs": 0, "buildingType": 2, "index": 1})");
  EXPECT_EQ(buildingLevel(0, 1), 0);
  EXPECT_EQ(emptied.times, 1);

  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 2, "index": 1, "level": 4, "levelTime": 9}]})");
  receive(280003, R"({"rs": 0, "buildingType": 2, "index": 1})");
  EXPECT_EQ(buildingLevel(2, 1), 4) << "a mint that stands is as it was";
}

TEST_F(BuildingTest, aLinkThatDropsDuringACountdownLeavesTheCityRight) {
  logIn();
  Building before = city_.getBuildingInfo(4, 18);
  GameProxys::onReconnect();
  EXPECT_EQ(city_.getBuildingUpReTime(4, 18), 0);
  passTime(100);
  logIn();
  EXPECT_EQ(city_.getBuildingUpReTime(4, 18), 140);
  EXPECT_NE(city_.getBuildingInfo(4, 18), before);
  EXPECT_EQ(before->level, 3);
  passTime(142);
  EXPECT_EQ(buildingLevel(4, 18), 4);
}

TEST_F(BuildingTest, buildsByItselfWhatIsQuickest) {
  logIn();
  city_.speedUpUpgrade({4, 18}, {SpeedUp::GOLD});
  passTime(0.2);
  server_.forgetSent();
  city_.buyAutoBuild();
  passTime(0.2);
  EXPECT_TRUE(city_.getAutoBuildState());
  EXPECT_EQ(city_.getAutoBuildReTime(), 4 * 3600);
  EXPECT_TRUE(server_.wasSent(280001, R"({"type": 1, "buildingShortInfos": [{"buildingType": 3, "index": 17},
                                                                           {"buildingType": 4, "index": 18}]})"));
  EXPECT_EQ(city_.buildingLvNum().running, 2);
  city_.switchAutoBuild(false);
  passTime(10);
  EXPECT_FALSE(city_.getAutoBuildState());
  EXPECT_NEAR(city_.getAutoBuildReTime(), 4 * 3600, 2);  // what is left is kept for later

  server_.answer(280014, R"({"rs": -1, "autoRemainTime": 0})");  // not yet
  receive(280013, R"({"rs": 0, "type": 1, "autoRemainTime": 1})");
  passTime(1.5);
  server_.forgetSent();
  passTime(2);
  EXPECT_TRUE(server_.wasSent(280014, "{}")) << "the client asks again";
}

TEST_F(BuildingTest, buildsByItselfWhereTheLegionHasHelpedOrAQueueIsNew) {
  logIn();
  city_.speedUpUpgrade({4, 18}, {SpeedUp::GOLD});
  passTime(0.2);
  city_.buyAutoBuild();
  passTime(0.2);
  ASSERT_EQ(city_.buildingLvNum().running, city_.getBuildQueues());
  auto buildsAfter = [this](int push, const std::string& told) {
    takeSentCommands();
    receive(push, told);
    passTime(0.2);
    return std::ranges::count(takeSentCommands(), 280001) == 1;
  };
  EXPECT_TRUE(buildsAfter(280016, R"({"buildingShortInfos": [{"buildingType": 3, "index": 17, "level": 6}]})"));
  for (int queue : {Power::POWER_buildsize, Power::POWER_buildingOnce, Power::POWER_buildingBuff})
    EXPECT_TRUE(buildsAfter(20002, Json{{"diffs", {{{"typeid", queue}, {"value", attribute(queue) + 1}}}}}.dump()))
        << queue;
}

TEST_F(BuildingTest, whatTheServerLeavesOutOfItsAnswerCanBeUpgradedAgain) {
  logIn();
  city_.speedUpUpgrade({4, 18}, {SpeedUp::GOLD});
  passTime(0.2);
  server_.answer(280001, R"({"buildingShortInfos": [{"buildingType": 3, "index": 17, "rs": 0}]})");
  city_.buyAutoBuild();  // would raise two
  passTime(0.2);
  server_.answerByRules(280001);
  EXPECT_TRUE(city_.upgrade({4, 18}, BuildingProxy::PayType::RESOURCE));
}

TEST_F(BuildingTest, sellsBuildQueuesByVipLevel) {
  logIn();
  auto offer = [&](int vip, int owned) {
    role_.setRoleAttrValue(Power::POWER_vipLevel, vip);
    role_.setRoleAttrValue(Power::POWER_buildsize, owned);
    return city_.askBuyBuildSize();
  };
  using Offer = BuildingProxy::QueueOffer;
  constexpr int first = 98;  // gold; each further one costs so much more
  EXPECT_EQ(offer(0, 2).state, Offer::NEEDS_VIP);
  EXPECT_EQ(offer(4, 2).price, first);
  EXPECT_EQ(offer(4, 3).price, 2 * first);
  EXPECT_EQ(offer(4, 4).state, Offer::NEEDS_VIP);
  EXPECT_EQ(offer(12, 7).state, Offer::ALL_OWNED);
  city_.buyBuildSize();
  EXPECT_EQ(awaitMessage(), "购买成功！");
  EXPECT_EQ(attribute(Power::POWER_gold), 5000 - first);
}

TEST_F(BuildingTest, announcesWhatANewLevelOpens) {
  logIn();
  EventCounter up(AppEvent::BUILDING_LEVEL_UP);
  auto barracksAt = [&](int index, int level) {
    ui_->openedModules.clear();  // also ends the turn of what was announced before
    receive(280016, R"({"buildingShortInfos": [{"buildingType": 9, "index": )" + std::to_string(index) +
                        R"(, "level": )" + std::to_string(level) + "}]}");
    passTime(0.3);
    return ui_->openedModules.size();
  };
  Row opening = ConfigDataManager::find(ConfigData::NewFunctionOpenConfig, {{"type", 3}});
  ASSERT_TRUE(opening);
  int needed = opening.num("need");
  barracksAt(2, needed - 1);
  EXPECT_EQ(barracksAt(3, needed - 1), 0u);
  EXPECT_EQ(barracksAt(2, needed), 1u);
  EXPECT_EQ(barracksAt(3, needed), 0u);  // the other barracks have been there before
  EXPECT_EQ(up.times, 4);
  ui_->openedModules.clear();
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1, "level": 22}]})");
  passTime(0.3);
  EXPECT_EQ(ui_->openedModules.size(), 1u) << "the residence lets him build the second barracks";
}

TEST_F(BuildingTest, saysWhyABuildingIsClosed) {
  logIn();
  EXPECT_TRUE(city_.isBuildingOpen(16, 13));
  EXPECT_FALSE(city_.isBuildingOpen(14, 7));
  EXPECT_FALSE(city_.getBuildOpenByModuleName("PartsModule"));
  EXPECT_FALSE(city_.isBuildingOpenOrSay(18, 15));  // this building never opens
  EXPECT_FALSE(city_.isBuildingOpenOrSay(77, 1));
  EXPECT_THAT(ui_->messages, IsEmpty());
  EXPECT_FALSE(city_.isBuildingOpenOrSay(14, 7));
  EXPECT_FALSE(city_.isBuildingOpenOrSay(9, 3));
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(831, 25, "军械坊"), TextWords::get(830, 22, "兵营")));
}

TEST_F(BuildingTest, listsWhatCouldGrow) {
  logIn();
  auto all = city_.getPersonBuildingDetailInfos();
  ASSERT_GT(all.size(), 15u);
  EXPECT_EQ(all[0]->index, 18);  // the one that is being upgraded
  EXPECT_EQ(all[1]->level, 4);
  EXPECT_EQ(all.back()->buildingType, BuildingTypeConfig::COMMAND);
}

TEST_F(BuildingTest, asksForResourcesEveryMinute) {
  logIn();
  int64_t silver = attribute(Power::POWER_tael);
  passTime(62);
  EXPECT_THAT(takeSentCommands(), testing::Contains(280015));
  EXPECT_GT(attribute(Power::POWER_tael), silver);
  server_.answer(280015, R"({"rs": -1})");
  passTime(60);
  takeSentCommands();
  passTime(60);
  EXPECT_THAT(takeSentCommands(), testing::Contains(280015)) << "a refusal doesn't end it";
}

TEST_F(BuildingTest, survivesWhatNoServerShouldSend) {
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 2147483647, "levelTime": -5},
    {"buildingType": 99, "index": -3, "level": -7, "levelTime": 2147483647},
    {"buildingType": 9, "index": 2, "level": 5, "productionInfos": [{"typeid": -1, "num": -9, "state": 7, "order": 3,
     "remainTime": -4}]}, {"buildingType": 9, "index": 2, "level": 6}],
    "actorInfo": {"attrInfos": [{"typeid": 76, "value": "-9223372036854775808"}, {"typeid": 126, "value": "9000000000000000000"},
     {"typeid": 114, "value": 77}, {"typeid": 129, "value": "9223372036854775807"}]},
    "autoUpgradeInfo": {"type": 1, "autoRemainTime": -9}})");
  EXPECT_EQ(buildingLevel(9, 2), 6);
  EXPECT_EQ(buildingLevel(99, -3), 0);
  city_.isBuildingCanUpgrade({9, 2}, PayType::RESOURCE);
  city_.isBuildingCanUpgrade({99, -3}, PayType::GOLD);
  EXPECT_GE(city_.getBuildingUpLevelTime(9, 6), 0);
  for (int command : {280001, 280002, 280016}) {
    receive(command, R"({"buildingShortInfos": [{"buildingType": 77, "index": 8, "rs": 0, "level": 2147483647},
                         {"buildingType": 1, "index": 1, "rs": 0, "level": -1, "levelTime": -1}]})");
  }
  for (int command : {280003, 280004, 280005, 280006, 280007, 280008, 280009})
    receive(command, R"({"rs": 0, "index": 1234})");
  receive(280007, R"({"rs": 0, "buildingType": 9, "index": 2, "order": 42, "nextOrder": 43})");
  receive(280009, R"({"rs": 0, "buildingType": 9, "index": 2, "order": 42, "remainTime": 2147483647})");
  EXPECT_EQ(buildingLevel(9, 2), 6);
  passTime(5);
}

TEST_F(BuildingTest, waitsOnWhenTheServerSaysNotYetWithNothingLeft) {
  logIn();
  server_.answer(280002, R"({"buildingShortInfos": [{"buildingType": 4, "index": 18, "rs": -3, "levelTime": 0}]})");
  passTime(241);
  server_.answerByRules(280002);
  passTime(2);
  EXPECT_EQ(buildingLevel(4, 18), 4);
}

// Whatever a table asks of a building's level, it can be reached.
TEST_F(BuildingTest, everyLevelThatIsNamedExists) {
  auto expectReachable = [](int type, int level, const std::string& by) {
    EXPECT_TRUE(BuildingConfig::level(type, level)) << by << " needs " << type << " at " << level;
  };
  for (Row slot : ConfigDataManager::table(ConfigData::BuildBlankConfig))
    expectReachable(BuildingTypeConfig::COMMAND, slot.num("openlv"), "a field");
  for (int type : {BuildingTypeConfig::BARRACK, BuildingTypeConfig::REFORM, BuildingTypeConfig::MAKE}) {
    for (Row product : BuildingConfig::products(type)) {
      const auto& need = product.cells<int>("Lvneed");
      expectReachable(need[0], need[1], std::string(product.text("name")));
    }
  }
  for (TableName table : {ConfigData::BuildResourceConfig, ConfigData::BuildFunctionConfig}) {
    for (Row level : ConfigDataManager::table(table)) {
      for (const auto& [type, lv] : level.cells<BuildingLevelCell>("commandlv"))
        expectReachable(type, lv, std::string(level.text("name")));
    }
  }
}

TEST_F(BuildingTest, buildsByItselfOnceAndNotWhatWasCancelled) {
  logIn();
  city_.speedUpUpgrade({4, 18}, {SpeedUp::GOLD});
  passTime(0.2);
  city_.buyAutoBuild();
  passTime(0.2);
  auto asked = [this] { return std::ranges::count(takeSentCommands(), 280001); };
  server_.forgetSent();
  server_.answer(280001, "null");  // the server has not answered yet
  city_.cancelUpgrade({3, 17});
  passTime(0.2);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 202, "value": 999999}]})");
  passTime(0.2);
  EXPECT_EQ(asked(), 1);
  EXPECT_FALSE(server_.wasSent(280001, R"({"type": 1, "buildingShortInfos": [{"buildingType": 3, "index": 17}]})"));
  city_.buyBuildSize();
  passTime(0.2);
  EXPECT_EQ(asked(), 1) << "the new queue is filled";
  EXPECT_FALSE(city_.isAsked({3, 17}));
  city_.buyAutoBuild();
  passTime(0.2);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 126, "value": 9}]})");
  EXPECT_FALSE(city_.isAsked({3, 17}));
  city_.switchAutoBuild(false);
  passTime(0.2);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 126, "value": 50}]})");
  city_.switchAutoBuild(true);
  passTime(0.2);
  EXPECT_TRUE(city_.isAsked({3, 17})) << "switched on, it begins anew";
}

TEST_F(BuildingTest, leavesWhatWasCancelledAloneAfterANewLogin) {
  logIn();
  city_.buyAutoBuild();
  passTime(0.2);
  city_.cancelUpgrade({4, 18});
  passTime(0.2);
  server_.answer(280001, "null");
  logIn();
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 126, "value": 50}]})");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), Contains(280001)) << "it goes on with others";
  EXPECT_FALSE(city_.isAsked({4, 18}));
}

// Otherwise no building could rise any more, while the time that the player has paid for ran on.
TEST_F(BuildingTest, buildsANewPlayersResidenceByItselfThoughThatEndsHisProtection) {
  logIn();
  GameConfig::run().roleCreateTime = int64_t(GameConfig::run().serverTime) - 600;
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1, "level": 9}]})");
  server_.answer(280001, "null");
  for (int resource : {Power::POWER_tael, Power::POWER_iron, Power::POWER_wood, Power::POWER_stones, Power::POWER_food})
    role_.setRoleAttrValue(resource, 900'000'000);
  role_.setRoleAttrValue(Power::POWER_buildsize, 50);
  city_.buyAutoBuild();
  passTime(0.2);
  EXPECT_TRUE(city_.isAsked({1, 1}));
}

}  // namespace
