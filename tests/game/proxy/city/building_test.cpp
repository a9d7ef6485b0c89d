// The city's buildings: upgrades, fields, build queues, automatic building.
#include "framework/config_data_manager.h"
#include "game/error_code_define.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/unlocked.h"
#include "game/receive.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using PayType = BuildingProxy::PayType;
using Types = BuildingTypeConfig;

using enum BuildingProxy::Command;
constexpr int kUnfinished = -3;  // the answer to CONFIRM_UPGRADES while an upgrade still runs

// Buildings of the player who logs in here. Only the lumber camp is being upgraded, for another 240 seconds.
constexpr BuildingPos kResidence{Types::COMMAND, 1};
constexpr BuildingPos kBarracks{Types::BARRACK, 2};
constexpr BuildingPos kSecondBarracks{Types::BARRACK, 3};  // not built yet
constexpr BuildingPos kDrillGround{Types::REFORM, 4};
constexpr BuildingPos kMint{Types::MINT, 1};
constexpr BuildingPos kFarm{6, 2};
constexpr BuildingPos kIronMine{3, 17}, kLumberCamp{4, 18};

// A building as messages tell of it: where it stands, and whatever else there is to say.
Json recordOf(BuildingPos pos, Json fields = Json::object()) {
  fields["buildingType"] = pos.buildingType;
  fields["index"] = pos.index;
  return fields;
}
std::string messageAbout(BuildingPos pos, const Json& fields) {
  return Json{{"buildingShortInfos", Json::array({recordOf(pos, fields)})}}.dump();
}

class BuildingTest : public CityTest {
 protected:
  // Ends the upgrade of the lumber camp. No other one runs after the login.
  void freeAllBuildQueues() {
    city_.speedUpUpgrade(kLumberCamp, {SpeedUp::FREE});
    passTime(0.2);
  }
  // How many requests for upgrades the client has sent since its commands were last taken.
  int takeUpgradeRequests() { return int(std::ranges::count(takeSentCommands(), UPGRADE)); }
  // Whether one request has asked to upgrade just these buildings.
  bool hasAskedToUpgrade(const std::vector<BuildingPos>& places) const {
    Json buildings = Json::array();
    for (BuildingPos pos : places) buildings.push_back(recordOf(pos));
    const Json request{{"type", int(PayType::RESOURCE)}, {"buildingShortInfos", buildings}};
    return server_.wasSent(UPGRADE, request.dump());
  }
};

TEST_F(BuildingTest, theWholeCityIsKnownAfterLogin) {
  logIn();

  EXPECT_EQ(city_.getCommandLv(), 16);
  EXPECT_EQ(city_.getAllOutdoorBuilding().size(), 15u);  // of the 42 slots those that this level opens
  EXPECT_EQ(city_.getBlankInfo().size(), 2u);
  EXPECT_EQ(levelOf(kSecondBarracks), 0) << "the place is known, though nothing stands there";
  EXPECT_THAT(ui_->messages, IsEmpty());

  EXPECT_EQ(city_.buildingLvNum().running, 1);
  EXPECT_EQ(city_.buildingLvNum().next, kLumberCamp);
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 240);
}

TEST_F(BuildingTest, theClientAsksForResourcesEveryMinute) {
  logIn();
  const int64_t silverBefore = attribute(Power::POWER_tael);
  passTime(62);
  EXPECT_THAT(takeSentCommands(), Contains(ASK_FOR_RESOURCES).Times(1));
  EXPECT_GT(attribute(Power::POWER_tael), silverBefore);

  server_.answer(ASK_FOR_RESOURCES, R"({"rs": -1})");
  passTime(60);
  takeSentCommands();
  passTime(60);
  EXPECT_THAT(takeSentCommands(), Contains(ASK_FOR_RESOURCES)) << "a refusal doesn't end it";
}

TEST_F(BuildingTest, absurdMessagesLeaveTheCitySound) {
  constexpr BuildingPos absurdPlace{99, -3};
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "level": 2147483647, "levelTime": -5},
    {"buildingType": 99, "index": -3, "level": -7, "levelTime": 2147483647},
    {"buildingType": 9, "index": 2, "level": 5, "productionInfos": [{"typeid": -1, "num": -9, "state": 7, "order": 3,
     "remainTime": -4}]}, {"buildingType": 9, "index": 2, "level": 6}],
    "actorInfo": {"attrInfos": [{"typeid": 76, "value": "-9223372036854775808"}, {"typeid": 126, "value": "9000000000000000000"},
     {"typeid": 114, "value": 77}, {"typeid": 129, "value": "9223372036854775807"}]},
    "autoUpgradeInfo": {"type": 1, "autoRemainTime": -9}})");
  EXPECT_EQ(levelOf(kBarracks), 6);
  EXPECT_EQ(levelOf(absurdPlace), 0);
  city_.isBuildingCanUpgrade(kBarracks, PayType::RESOURCE);
  city_.isBuildingCanUpgrade(absurdPlace, PayType::GOLD);
  EXPECT_GE(city_.getBuildingUpLevelTime(Types::BARRACK, 6), 0);

  for (int command : std::initializer_list<int>{UPGRADE, CONFIRM_UPGRADES, UPGRADES_CHANGED}) {
    receive(command, R"({"buildingShortInfos": [{"buildingType": 77, "index": 8, "rs": 0, "level": 2147483647},
                         {"buildingType": 1, "index": 1, "rs": 0, "level": -1, "levelTime": -1}]})");
  }
  for (int command = CANCEL_UPGRADE; command <= SPEED_UP_ORDER; ++command)
    receive(command, R"({"rs": 0, "index": 1234})");
  receive(CONFIRM_ORDER, recordOf(kBarracks, {{"rs", 0}, {"order", 42}, {"nextOrder", 43}}));
  receive(SPEED_UP_ORDER, recordOf(kBarracks, {{"rs", 0}, {"order", 42}, {"remainTime", 2147483647}}));
  EXPECT_EQ(levelOf(kBarracks), 6);
  passTime(5);
}

// ---- upgrades

TEST_F(BuildingTest, aBuildingRisesWhenTheTimeOfItsUpgradeIsOver) {
  logIn();
  const int64_t ironBefore = attribute(Power::POWER_iron);
  EventCounter changed(AppEvent::PROXY_BUILDING_UPDATE);
  EventCounter risen(AppEvent::BUILDING_LEVEL_UP);

  city_.upgrade(kDrillGround, PayType::RESOURCE);
  passTime(0.2);
  const Building drillGround = buildingAt(kDrillGround);
  const int seconds = city_.getBuildingUpLevelTime(Types::REFORM, 8);
  EXPECT_EQ(drillGround->levelTime, seconds);
  EXPECT_LT(attribute(Power::POWER_iron), ironBefore);
  EXPECT_EQ(changed.times, 1);

  Clock::step(seconds - 2);
  passTime(1);
  EXPECT_EQ(levelOf(kDrillGround), 8);

  passTime(2);
  EXPECT_EQ(levelOf(kDrillGround), 9);
  EXPECT_EQ(risen.last.index, kDrillGround.index);
  EXPECT_EQ(ui_->messages.back(), TextWords::get(815, "校场", 9));  // {}升到了{}级
  EXPECT_EQ(drillGround->level, 9) << "a record that a panel holds changes, too";
}

TEST_F(BuildingTest, whatCannotBeUpgradedIsRefusedWithItsReason) {
  constexpr int isRunning = ErrorCodeDefine::M100001_2, isHighest = ErrorCodeDefine::M100001_3;
  constexpr int resourceIsShort = ErrorCodeDefine::M100001_4, goldIsShort = ErrorCodeDefine::M100001_8;
  constexpr int otherLevelIsTooLow = ErrorCodeDefine::M100001_5;
  constexpr BuildingPos heroHall{13, 6};
  logIn();
  auto refusalOf = [this](BuildingPos pos, PayType pay = PayType::RESOURCE) {
    return city_.isBuildingCanUpgrade(pos, pay);
  };
  EXPECT_EQ(refusalOf(kLumberCamp), isRunning);
  EXPECT_EQ(refusalOf(heroHall), isHighest);
  EXPECT_EQ(refusalOf(kFarm), 0);

  role_.setRoleAttrValue(Power::POWER_iron, 100);
  EXPECT_EQ(refusalOf(kFarm), resourceIsShort);
  EXPECT_EQ(refusalOf(kFarm, PayType::GOLD), 0);
  role_.setRoleAttrValue(Power::POWER_gold, 1);
  EXPECT_EQ(refusalOf(kFarm, PayType::GOLD), goldIsShort);

  receive(UPGRADES_CHANGED, messageAbout(kBarracks, {{"level", 16}}));
  EXPECT_EQ(refusalOf(kBarracks), otherLevelIsTooLow) << "the residence has to be at 17";
  city_.upgrade(kBarracks, PayType::RESOURCE);
  EXPECT_EQ(awaitMessage(), "前置建筑等级不足");
  EXPECT_THAT(takeSentCommands(), IsEmpty());

  // With a single build queue, which is busy, the player is offered another one.
  EventCounter offered(AppEvent::PROXY_BUILDING_BUY_FIELD);
  role_.setRoleAttrValue(Power::POWER_buildsize, 1);
  city_.upgrade(kFarm, PayType::RESOURCE);
  EXPECT_EQ(offered.times, 1);
  EXPECT_THAT(takeSentCommands(), IsEmpty());

  role_.setRoleAttrValue(Power::POWER_buildingBuff, 1);  // a queue that is lent to the player for a while
  EXPECT_EQ(refusalOf(kFarm, PayType::GOLD), goldIsShort);
}

TEST_F(BuildingTest, anUpgradeCanBeSpedUpAndCancelled) {
  logIn();
  EventCounter changed(AppEvent::PROXY_BUILDING_MULT_UPDATE);

  city_.speedUpUpgrade(kLumberCamp, {SpeedUp::FREE});
  passTime(0.2);
  EXPECT_EQ(levelOf(kLumberCamp), 4);
  EXPECT_EQ(attribute(Power::POWER_gold), 5000) << "so little time is left that ending it is free";

  constexpr int hourOff = 3131;  // an item, the fourth of those that speed up upgrades
  constexpr int useHoursOff = SpeedUp::ITEMS + 3;
  city_.upgrade(kFarm, PayType::RESOURCE);
  passTime(0.2);
  const int secondsBefore = upgradeSecondsLeft(kFarm);
  const int itemsBefore = bag_.getItemNumByType(hourOff);
  city_.speedUpUpgrade(kFarm, {useHoursOff, 1});
  passTime(0.2);
  EXPECT_NEAR(upgradeSecondsLeft(kFarm), secondsBefore - 3600, 1);
  EXPECT_EQ(bag_.getItemNumByType(hourOff), itemsBefore - 1);

  city_.cancelUpgrade(kFarm);
  passTime(0.2);
  EXPECT_EQ(upgradeSecondsLeft(kFarm), 0);
  EXPECT_EQ(levelOf(kFarm), 10);
  EXPECT_EQ(changed.times, 4);

  city_.cancelUpgrade(kFarm);
  EXPECT_EQ(awaitMessage(), "该建筑没有在升级");
}

TEST_F(BuildingTest, anUpgradeTakesTheTimeThatTheServerNames) {
  logIn();
  receive(UPGRADE, messageAbout(kDrillGround, {{"rs", 0}, {"levelTime", 77}}));
  EXPECT_EQ(upgradeSecondsLeft(kDrillGround), 77);
}

TEST_F(BuildingTest, upgradesThatEndTogetherAreConfirmedTogether) {
  logIn();
  server_.answer(CONFIRM_UPGRADES, messageAbout(kLumberCamp, {{"rs", kUnfinished}, {"levelTime", 30}}));
  receive(UPGRADES_CHANGED, messageAbout(kFarm, {{"level", 10}, {"levelTime", 240}}));

  passTime(240.5);
  const Json both = Json::array({recordOf(kLumberCamp), recordOf(kFarm)});
  EXPECT_TRUE(server_.wasSent(CONFIRM_UPGRADES, Json{{"buildingShortInfos", both}}.dump()));
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 30) << "by the server's clock this one isn't over yet";

  // An end that is confirmed twice counts once.
  for (int i = 0; i < 2; ++i) receive(CONFIRM_UPGRADES, messageAbout(kLumberCamp, {{"rs", 0}}));
  EXPECT_EQ(levelOf(kLumberCamp), 4);
}

TEST_F(BuildingTest, theEndOfAnUpgradeIsAskedForUntilItIsConfirmed) {
  logIn();
  server_.answer(CONFIRM_UPGRADES, messageAbout(kLumberCamp, {{"rs", kUnfinished}, {"levelTime", 0}}));
  passTime(241);

  server_.answerByRules(CONFIRM_UPGRADES);
  passTime(2);
  EXPECT_EQ(levelOf(kLumberCamp), 4);
}

TEST_F(BuildingTest, aLinkThatDropsDuringACountdownLeavesTheCityRight) {
  logIn();
  const Building before = buildingAt(kLumberCamp);

  GameProxys::onReconnect();
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 0);

  passTime(100);
  logIn();
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 140);
  EXPECT_NE(buildingAt(kLumberCamp), before);
  EXPECT_EQ(before->level, 3);

  passTime(142);
  EXPECT_EQ(levelOf(kLumberCamp), 4);
}

TEST_F(BuildingTest, whatCanGrowIsListedInOrder) {
  logIn();
  city_.upgrade(kFarm, PayType::RESOURCE);
  passTime(0.2);
  const std::vector<Building> all = city_.getPersonBuildingDetailInfos();
  ASSERT_GT(all.size(), 15u);
  EXPECT_EQ(all[0]->index, kLumberCamp.index);
  EXPECT_EQ(all[1]->index, kFarm.index) << "first comes what is being upgraded";
  EXPECT_EQ(all[2]->level, 4) << "then the lowest building";
  EXPECT_EQ(all.back()->buildingType, Types::COMMAND);
}

// ---- fields

TEST_F(BuildingTest, buildingsOnFieldsAreBuiltAndPulledDown) {
  constexpr int field = 19;
  constexpr BuildingPos emptyField{Types::EMPTY, field}, quarry{5, field};
  logIn();
  ASSERT_FALSE(buildingAt(quarry));

  city_.upgrade(quarry, PayType::RESOURCE);
  passTime(0.2);
  EXPECT_FALSE(buildingAt(emptyField));
  EXPECT_EQ(levelOf(quarry), 0);
  passTime(12);
  EXPECT_EQ(levelOf(quarry), 1);
  EXPECT_EQ(ui_->messages.back(), TextWords::get(814, "采石场"));  // {}建造完成

  city_.demolish(field);
  passTime(0.2);
  EXPECT_FALSE(buildingAt(quarry));
  EXPECT_EQ(levelOf(emptyField), 0);

  city_.demolish(kMint.index);
  EXPECT_EQ(awaitMessage(), "该建筑无法拆除");

  server_.answer(DEMOLISH, R"({"rs": -2})");
  city_.demolish(kLumberCamp.index);
  passTime(0.2);
  city_.cancelUpgrade(kLumberCamp);
  passTime(0.2);
  EXPECT_TRUE(city_.upgrade(kLumberCamp, PayType::RESOURCE)) << "the refusal left the field as it was";
}

TEST_F(BuildingTest, cancellingTheFirstUpgradeOfTheMintEmptiesItsField) {
  constexpr BuildingPos ironMine{3, 8};
  const Json buildings =
      Json::array({recordOf(kResidence, {{"level", 3}}), recordOf(kMint, {{"level", 0}, {"levelTime", 9}}),
                   recordOf(ironMine, {{"levelTime", 9}})});
  receive(LOGIN_SNAPSHOT, Json{{"buildingInfos", buildings}});
  EventCounter emptied(AppEvent::BUILDING_GONE);

  receive(CANCEL_UPGRADE, recordOf(ironMine, {{"rs", 0}}));
  EXPECT_EQ(levelOf(ironMine), 0) << "any other field keeps the building that was begun there";
  EXPECT_EQ(emptied.times, 0);

  receive(CANCEL_UPGRADE, recordOf(kMint, {{"rs", 0}}));
  EXPECT_EQ(levelOf({Types::EMPTY, kMint.index}), 0);
  EXPECT_EQ(emptied.times, 1);

  const Json builtMint = recordOf(kMint, {{"level", 4}, {"levelTime", 9}});
  receive(LOGIN_SNAPSHOT, Json{{"buildingInfos", Json::array({builtMint})}});
  receive(CANCEL_UPGRADE, recordOf(kMint, {{"rs", 0}}));
  EXPECT_EQ(levelOf(kMint), 4) << "a mint that was built before stays";
}

// ---- what levels open

TEST_F(BuildingTest, theResidenceOpensFields) {
  logIn();
  receive(UPGRADES_CHANGED, messageAbout(kResidence, {{"level", 20}, {"levelTime", 30}}));
  EXPECT_EQ(city_.getBlankInfo().size(), 5u);  // the 2 from before, 2 like them, and one for a farm

  passTime(31);
  EXPECT_EQ(levelOf(kResidence), 20) << "the server knows of no upgrade";
}

TEST_F(BuildingTest, aNewLevelAnnouncesWhatItOpens) {
  logIn();
  EventCounter risen(AppEvent::BUILDING_LEVEL_UP);
  auto raiseAndCountAnnouncements = [this](BuildingPos pos, int level) {
    ui_->openedModules.clear();  // also ends the turn of what was announced before
    receive(UPGRADES_CHANGED, messageAbout(pos, {{"level", level}}));
    passTime(0.3);
    return ui_->openedModules.size();
  };

  constexpr int byBarracks = int(OpensBy::BARRACKS_LEVEL);
  Row opening = ConfigDataManager::find(ConfigData::NewFunctionOpenConfig, {{"type", byBarracks}});
  ASSERT_TRUE(opening);
  const int needed = opening.num("need");
  raiseAndCountAnnouncements(kBarracks, needed - 1);
  EXPECT_EQ(raiseAndCountAnnouncements(kSecondBarracks, needed - 1), 0u);
  EXPECT_EQ(raiseAndCountAnnouncements(kBarracks, needed), 1u);
  EXPECT_EQ(raiseAndCountAnnouncements(kSecondBarracks, needed), 0u) << "the first barracks have opened it already";
  EXPECT_EQ(risen.times, 4);

  EXPECT_EQ(raiseAndCountAnnouncements(kResidence, 22), 1u) << "the second barracks can be built";
}

TEST_F(BuildingTest, aClosedBuildingTellsWhatOpensIt) {
  constexpr BuildingPos arena{Types::ARENA, 13}, ordnance{Types::ORDNANCE, 7};
  constexpr BuildingPos neverOpen{18, 15}, unknown{77, 1};
  logIn();
  EXPECT_TRUE(city_.isBuildingOpen(arena));
  EXPECT_FALSE(city_.isBuildingOpen(ordnance));
  EXPECT_FALSE(city_.getBuildOpenByModuleName("PartsModule"));

  EXPECT_FALSE(city_.isBuildingOpenOrSay(neverOpen));
  EXPECT_FALSE(city_.isBuildingOpenOrSay(unknown));
  EXPECT_THAT(ui_->messages, IsEmpty());

  EXPECT_FALSE(city_.isBuildingOpenOrSay(ordnance));
  EXPECT_FALSE(city_.isBuildingOpenOrSay(kSecondBarracks));
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(831, 25, "军械坊"),  // 主公达到{}级开放{}
                                         TextWords::get(830, 22, "兵营")));  // 官邸达到{}级开放这座{}
}

// Whatever a table asks of a building's level, it can be reached.
TEST_F(BuildingTest, everyLevelThatTablesAskForExists) {
  auto expectReachable = [](int type, int level, const std::string& by) {
    EXPECT_TRUE(BuildingConfig::level(type, level)) << by << " needs " << type << " at " << level;
  };

  for (Row slot : ConfigDataManager::table(ConfigData::BuildBlankConfig))
    expectReachable(Types::COMMAND, slot.num("openlv"), "a field");

  for (int type : {Types::BARRACK, Types::REFORM, Types::MAKE}) {
    for (Row product : BuildingConfig::products(type)) {
      const auto& need = product.cells<int>("Lvneed");
      expectReachable(need[0], need[1], std::string(product.text("name")));
    }
  }

  for (TableName table : {ConfigData::BuildResourceConfig, ConfigData::BuildFunctionConfig}) {
    for (Row building : ConfigDataManager::table(table)) {
      for (const auto& [type, level] : building.cells<BuildingLevelCell>("commandlv"))
        expectReachable(type, level, std::string(building.text("name")));
    }
  }
}

// ---- build queues and automatic building

TEST_F(BuildingTest, theVipLevelLimitsHowManyBuildQueuesAreSold) {
  struct Buyer {
    int vipLevel = 0, queues = 0;
  };
  using Offer = BuildingProxy::QueueOffer;
  constexpr int firstPrice = 98;  // gold; each further queue costs this much more than the one before
  logIn();
  auto offerTo = [this](Buyer buyer) {
    role_.setRoleAttrValue(Power::POWER_vipLevel, buyer.vipLevel);
    role_.setRoleAttrValue(Power::POWER_buildsize, buyer.queues);
    return city_.askBuyBuildSize();
  };
  EXPECT_EQ(offerTo({.vipLevel = 0, .queues = 2}).state, Offer::NEEDS_VIP);
  EXPECT_EQ(offerTo({.vipLevel = 4, .queues = 2}).price, firstPrice);
  EXPECT_EQ(offerTo({.vipLevel = 4, .queues = 3}).price, 2 * firstPrice);
  EXPECT_EQ(offerTo({.vipLevel = 4, .queues = 4}).state, Offer::NEEDS_VIP);
  EXPECT_EQ(offerTo({.vipLevel = 12, .queues = 7}).state, Offer::ALL_OWNED);

  city_.buyBuildSize();
  EXPECT_EQ(awaitMessage(), "购买成功！");
  EXPECT_EQ(attribute(Power::POWER_gold), 5000 - firstPrice);
}

TEST_F(BuildingTest, automaticBuildingBeginsTheQuickestUpgradesWhileItsTimeLasts) {
  logIn();
  freeAllBuildQueues();
  server_.forgetSent();

  city_.buyAutoBuild();
  passTime(0.2);
  EXPECT_TRUE(city_.getAutoBuildState());
  EXPECT_EQ(city_.getAutoBuildReTime(), 4 * 3600);
  EXPECT_TRUE(hasAskedToUpgrade({kIronMine, kLumberCamp}));
  EXPECT_EQ(city_.buildingLvNum().running, 2);

  city_.switchAutoBuild(false);
  passTime(10);
  EXPECT_FALSE(city_.getAutoBuildState());
  EXPECT_NEAR(city_.getAutoBuildReTime(), 4 * 3600, 2) << "what is left of the time is kept for later";

  // When the time seems to be over, the server says that it isn't.
  server_.answer(CONFIRM_AUTO_BUILD, R"({"rs": -1, "autoRemainTime": 0})");
  receive(SWITCH_AUTO_BUILD, R"({"rs": 0, "type": 1, "autoRemainTime": 1})");
  passTime(1.5);
  server_.forgetSent();
  passTime(2);
  EXPECT_TRUE(server_.wasSent(CONFIRM_AUTO_BUILD, "{}")) << "the client asks again";
}

TEST_F(BuildingTest, automaticBuildingFillsEachQueueThatBecomesFree) {
  logIn();
  freeAllBuildQueues();
  city_.buyAutoBuild();
  passTime(0.2);
  ASSERT_EQ(city_.buildingLvNum().running, city_.getBuildQueues());
  takeSentCommands();

  // The legion has helped to end an upgrade.
  receive(UPGRADES_CHANGED, messageAbout(kIronMine, {{"level", 6}}));
  passTime(0.2);
  EXPECT_EQ(takeUpgradeRequests(), 1);

  // The player gets another queue of each kind.
  for (int queues : {Power::POWER_buildsize, Power::POWER_buildingOnce, Power::POWER_buildingBuff}) {
    changeAttributes({{queues, attribute(queues) + 1}});
    passTime(0.2);
    EXPECT_EQ(takeUpgradeRequests(), 1) << queues;
  }
}

TEST_F(BuildingTest, whatTheServerLeavesOutOfItsAnswerCanBeUpgradedAgain) {
  logIn();
  freeAllBuildQueues();

  // Automatic building asks for two upgrades. The answer tells of one.
  server_.answer(UPGRADE, messageAbout(kIronMine, {{"rs", 0}}));
  city_.buyAutoBuild();
  passTime(0.2);

  server_.answerByRules(UPGRADE);
  EXPECT_TRUE(city_.upgrade(kLumberCamp, PayType::RESOURCE));
}

TEST_F(BuildingTest, automaticBuildingLeavesCancelledUpgradesAloneUntilItIsSwitchedOnAgain) {
  logIn();
  freeAllBuildQueues();
  city_.buyAutoBuild();
  passTime(0.2);
  server_.forgetSent();

  server_.ignore(UPGRADE);
  city_.cancelUpgrade(kIronMine);
  passTime(0.2);
  changeAttributes({{Power::POWER_iron, 999'999}});
  passTime(0.2);
  EXPECT_FALSE(hasAskedToUpgrade({kIronMine}));
  EXPECT_EQ(takeUpgradeRequests(), 1);

  city_.buyBuildSize();
  passTime(0.2);
  EXPECT_EQ(takeUpgradeRequests(), 1) << "the new queue is filled";
  EXPECT_FALSE(city_.isAsked(kIronMine));

  city_.buyAutoBuild();
  passTime(0.2);
  changeAttributes({{Power::POWER_buildsize, 9}});
  EXPECT_FALSE(city_.isAsked(kIronMine)) << "more time for automatic building doesn't begin it anew";

  city_.switchAutoBuild(false);
  passTime(0.2);
  changeAttributes({{Power::POWER_buildsize, 50}});
  city_.switchAutoBuild(true);
  passTime(0.2);
  EXPECT_TRUE(city_.isAsked(kIronMine));
}

TEST_F(BuildingTest, automaticBuildingLeavesCancelledUpgradesAloneAfterANewLogin) {
  logIn();
  city_.buyAutoBuild();
  passTime(0.2);
  city_.cancelUpgrade(kLumberCamp);
  passTime(0.2);

  server_.ignore(UPGRADE);
  logIn();
  changeAttributes({{Power::POWER_buildsize, 50}});
  passTime(0.2);

  EXPECT_THAT(takeSentCommands(), Contains(UPGRADE)) << "automatic building goes on with others";
  EXPECT_FALSE(city_.isAsked(kLumberCamp));
}

// Otherwise no building could rise any more, while the time that the player has paid for ran on.
TEST_F(BuildingTest, automaticBuildingRaisesTheResidenceThoughThatEndsANewPlayersProtection) {
  logIn();
  GameConfig::run().roleCreateTime = int64_t(GameConfig::run().serverTime) - 600;
  receive(UPGRADES_CHANGED, messageAbout(kResidence, {{"level", 9}}));

  server_.ignore(UPGRADE);
  for (int resource : {Power::POWER_tael, Power::POWER_iron, Power::POWER_wood, Power::POWER_stones, Power::POWER_food})
    role_.setRoleAttrValue(resource, 900'000'000);
  role_.setRoleAttrValue(Power::POWER_buildsize, 50);
  city_.buyAutoBuild();
  passTime(0.2);

  EXPECT_TRUE(city_.isAsked(kResidence));
}

}  // namespace
