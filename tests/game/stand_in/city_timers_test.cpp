// The stand-in server's answers to module 10, in which a server within the client asks for buildings and their timers.
#include <climits>

#include "game/error_code_define.h"
#include "game/stand_in/stand_in_test.h"
#include "game/timer_define.h"
#include "local_server/game_server.h"
#include "platform/core/fault.h"

namespace {

using Codes = ErrorCodeDefine;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

using enum GameServer::Command;

// Buildings on fields, and the slots where the player has them.
constexpr int kLumberCamp = 4, kLumberCampSlot = 18;
constexpr int kQuarry = 5, kQuarrySlot = 16;
constexpr int kFarm = 6, kFarmSlot = 2;

class CityTimersTest : public StandInTest {
 protected:
  CityTimersTest() : StandInTest("player") {}

  // Returns the answer's result, or INT_MIN if there is no answer. After this, as after passTime(), told_ has all that
  // the server has said meanwhile, and nothing older.
  int ask(int command, const Json& request = Json::object()) {
    told_.clear();
    const std::string type = Schemas::typeName(command, Way::C2S);
    for (auto& [answer, message] : world_.handle(command, toJson(type, fromJson(type, request))))
      told_[answer] = std::move(message);
    return told_.contains(command) ? told_[command].value("rs", 0) : INT_MIN;
  }
  int upgrade(int type, int index) {
    constexpr int withResources = 1;
    return ask(UPGRADE_BUILDING, {{"buildingType", type}, {"index", index}, {"type", withResources}});
  }
  void passTime(int64_t seconds) {
    told_.clear();
    passTimeInSteps(int(seconds));
  }

  // As the last list of timers tells. TimerDefine says what the two subtypes are; 0: there is no such timer.
  int64_t secondsLeft(int timer, int smallType = 0, int otherType = 0) {
    for (const Json& info : told_[NetChannel::TIMERS]["timeInfos"])
      if (info["bigtype"] == timer && info["smalltype"] == smallType && info["othertype"] == otherType)
        return info["remainTime"];
    return 0;
  }
};

TEST_F(CityTimersTest, whatHasBegunEndsByItself) {
  EXPECT_EQ(upgrade(kQuarry, kQuarrySlot), 0);
  const int64_t upgradeTime = secondsLeft(TimerDefine::BUILDING_LEVEL_UP, kQuarry, kQuarrySlot);
  EXPECT_GT(upgradeTime, 0);
  EXPECT_EQ(told_[UPGRADE_BUILDING]["buildingInfo"]["levelTime"], upgradeTime);

  constexpr int workshop = 11, order = 1;  // the building's index, and the number that its first order gets
  constexpr int forcedMarch = 3111;        // a row of ItemConfig
  EXPECT_EQ(ask(PRODUCE, {{"buildingType", Types::MAKE}, {"index", workshop}, {"typeid", forcedMarch}, {"num", 2}}), 0);
  const int64_t orderTime = secondsLeft(TimerDefine::BUILD_CREATE, workshop, order);

  passTime(upgradeTime);
  EXPECT_EQ(world_.player.find(kQuarry, kQuarrySlot)->level, 7);
  EXPECT_EQ(told_[BUILDINGS]["buildingInfos"][0]["level"], 7);
  EXPECT_EQ(secondsLeft(TimerDefine::BUILDING_LEVEL_UP, kQuarry, kQuarrySlot), 0);
  EXPECT_EQ(secondsLeft(TimerDefine::BUILD_CREATE, workshop, order), orderTime - upgradeTime);

  constexpr int withGold = 1;
  const int64_t heldBefore = world_.player.held(GamePowerConfig::Item, forcedMarch);
  EXPECT_EQ(
      ask(SPEED_UP, {{"buildingType", Types::MAKE}, {"index", workshop}, {"order", order}, {"useType", withGold}}), 0);
  EXPECT_EQ(world_.player.held(GamePowerConfig::Item, forcedMarch), heldBefore + 2);
  EXPECT_EQ(secondsLeft(TimerDefine::BUILD_CREATE, workshop, order), 0);
}

TEST_F(CityTimersTest, aRefusalSaysWhy) {
  // The order -1 is the upgrade.
  const struct {
    int command;
    const char* request;
    int code;
    const char* why;
  } refusals[] = {
      {UPGRADE_BUILDING, R"({"buildingType": 4, "index": 18, "type": 1})", Codes::M100001_2, "an upgrade is running"},
      {UPGRADE_BUILDING, R"({"buildingType": 3, "index": 16, "type": 1})", Codes::M100001_11, "a quarry stands there"},
      {CANCEL, R"({"buildingType": 5, "index": 16, "order": -1})", Codes::M100003_2, "no upgrade is running"},
      {CANCEL, R"({"buildingType": 5, "index": 99, "order": -1})", Codes::M100003_1, "there is no such building"},
      {SPEED_UP, R"({"buildingType": 9, "index": 2, "order": 7, "useType": 1})", Codes::M100004_8, "no such order"},
      {SPEED_UP, R"({"buildingType": 5, "index": 16, "order": -1, "useType": 1})", Codes::M100004_2, "no upgrade"},
      {DEMOLISH, R"({"buildingType": 9, "index": 2})", Codes::M100005_2, "barracks can't be pulled down"},
      {PRODUCE, R"({"buildingType": 9, "index": 2, "typeid": 101, "num": 10001})", Codes::M100006_1,
       "too many at once"},
      {PRODUCE, R"({"buildingType": 8, "index": 12, "typeid": 5, "num": 4})", Codes::M100006_26, "it is in research"},
      {SWITCH_AUTO_BUILD, R"({"type": 1})", Codes::M100012_1, "no time for it is left"},
  };
  for (const auto& [command, request, code, why] : refusals)
    EXPECT_EQ(ask(command, Json::parse(request)), code) << command << request << ": " << why;

  constexpr int barracksIndex = 2;  // there is also a field slot of this number
  EXPECT_EQ(world_.player.field(barracksIndex)->level, 10) << "the barracks' number was taken for a field's";
}

TEST_F(CityTimersTest, withoutAFreeQueueOneIsOfferedInPlaceOfTheUpgrade) {
  EXPECT_EQ(upgrade(kQuarry, kQuarrySlot), 0);
  for (CityBuilding& building : world_.player.buildings) {
    const bool isQueueFree = world_.player.runningUpgrades() < world_.player.buildQueues();
    if (isQueueFree && building.end == 0) building.end = Clock::now() + 999;
  }

  upgrade(kFarm, kFarmSlot);
  EXPECT_FALSE(told_.contains(UPGRADE_BUILDING));
  const int price = told_[OFFER_QUEUE]["gold"];
  EXPECT_EQ(told_[OFFER_QUEUE]["rs"], price);

  const int64_t goldBefore = world_.player.attr(Power::POWER_gold);
  EXPECT_EQ(ask(BUY_QUEUE), 0);
  EXPECT_EQ(world_.player.attr(Power::POWER_gold), goldBefore - price);
  EXPECT_EQ(upgrade(kFarm, kFarmSlot), 0);
}

TEST_F(CityTimersTest, anUpgradeEndsWithItsBuildingAndAutomaticBuildingKeepsItsTime) {
  EXPECT_EQ(ask(DEMOLISH, {{"buildingType", kLumberCamp}, {"index", kLumberCampSlot}}), 0);
  EXPECT_EQ(world_.player.field(kLumberCampSlot)->type, Types::EMPTY);
  EXPECT_EQ(secondsLeft(TimerDefine::BUILDING_LEVEL_UP, kLumberCamp, kLumberCampSlot), 0);

  constexpr int on = 1, off = 2;
  EXPECT_EQ(ask(BUY_AUTO_BUILD), 0);
  EXPECT_EQ(told_[BUY_AUTO_BUILD]["type"], on);
  const int64_t timeBought = secondsLeft(TimerDefine::BUILD_AUTO_LEVLE_UP);
  EXPECT_EQ(timeBought, 4 * 3600);

  passTime(60);
  EXPECT_EQ(ask(SWITCH_AUTO_BUILD, {{"type", off}}), 0);
  EXPECT_EQ(told_[SWITCH_AUTO_BUILD]["type"], off);

  passTime(600);
  ask(NetChannel::TIMERS);
  EXPECT_EQ(secondsLeft(TimerDefine::BUILD_AUTO_LEVLE_UP), timeBought - 60);
}

}  // namespace
