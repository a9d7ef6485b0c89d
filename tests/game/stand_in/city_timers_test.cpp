// The stand-in server's module 10, as a server within the client asks it.
#include "game/error_code_define.h"
#include "game/proxy/city/city_test.h"
#include "game/timer_define.h"
#include "server/world.h"

namespace {

using testing::ElementsAre;
using Codes = ErrorCodeDefine;

class CityTimersTest : public CityTest {
 protected:
  World world_{"player"};
  std::map<int, Json> said_;  // the last answer to each command
  int ask(int command, const char* request) {
    said_.clear();
    std::string type = Schemas::typeName(command, Way::C2S);
    for (auto& [answer, message] : world_.handle(command, toJson(type, fromJson(type, Json::parse(request)))))
      said_[answer] = std::move(message);
    return said_.contains(command) ? said_[command].value("rs", 0) : INT_MIN;
  }
  void passTime(double seconds) {
    said_.clear();
    for (; seconds > 0; --seconds) {
      Clock::step(1);
      for (auto& [command, message] : world_.poll()) said_[command] = std::move(message);
    }
  }
  // Seconds left as the last 30000 told them.
  int64_t left(int kind, int small, int other) {
    for (const Json& one : said_[30000]["timeInfos"])
      if (one["bigtype"] == kind && one["smalltype"] == small && one["othertype"] == other) return one["remainTime"];
    return 0;
  }
};

TEST_F(CityTimersTest, endsByItselfWhatItHasBegun) {
  EXPECT_EQ(ask(100001, R"({"buildingType": 5, "index": 16, "type": 1})"), 0);
  int64_t time = left(TimerDefine::BUILDING_LEVEL_UP, 5, 16);
  EXPECT_GT(time, 0);
  EXPECT_EQ(said_[100001]["buildingInfo"]["levelTime"], time);
  EXPECT_EQ(ask(100006, R"({"buildingType": 11, "index": 11, "typeid": 3111, "num": 2})"), 0);
  int64_t making = left(TimerDefine::BUILD_CREATE, 11, 1);
  passTime(double(time));
  EXPECT_EQ(world_.player.find(5, 16)->level, 7);
  EXPECT_EQ(said_[100000]["buildingInfos"][0]["level"], 7);
  EXPECT_EQ(left(TimerDefine::BUILDING_LEVEL_UP, 5, 16), 0);
  EXPECT_EQ(left(TimerDefine::BUILD_CREATE, 11, 1), making - time);

  int64_t marches = world_.player.held(GamePowerConfig::Item, 3111);
  EXPECT_EQ(ask(100004, R"({"buildingType": 11, "index": 11, "order": 1, "useType": 1})"), 0);
  EXPECT_EQ(world_.player.held(GamePowerConfig::Item, 3111), marches + 2);
  EXPECT_EQ(left(TimerDefine::BUILD_CREATE, 11, 1), 0);
}

TEST_F(CityTimersTest, saysWhyNot) {
  struct Case {
    int command;
    const char* request;
    int code;
  };
  for (const Case& one : {
           Case{100001, R"({"buildingType": 4, "index": 18, "type": 1})", Codes::M100001_2},
           Case{100001, R"({"buildingType": 3, "index": 16, "type": 1})", Codes::M100001_11},
           Case{100003, R"({"buildingType": 5, "index": 16, "order": -1})", Codes::M100003_2},
           Case{100003, R"({"buildingType": 5, "index": 99, "order": -1})", Codes::M100003_1},
           Case{100004, R"({"buildingType": 9, "index": 2, "order": 7, "useType": 1})", Codes::M100004_8},
           Case{100004, R"({"buildingType": 5, "index": 16, "order": -1, "useType": 1})", Codes::M100004_2},
           Case{100005, R"({"buildingType": 9, "index": 2})", Codes::M100005_2},  // field 2 is another building
           Case{100006, R"({"buildingType": 9, "index": 2, "typeid": 101, "num": 10001})", Codes::M100006_1},
           Case{100006, R"({"buildingType": 8, "index": 12, "typeid": 5, "num": 4})", Codes::M100006_26},
           Case{100012, R"({"type": 1})", Codes::M100012_1},
       })
    EXPECT_EQ(ask(one.command, one.request), one.code) << one.command << one.request;
  EXPECT_EQ(world_.player.field(2)->level, 10);
}

TEST_F(CityTimersTest, offersAQueueInPlaceOfTheUpgrade) {
  EXPECT_EQ(ask(100001, R"({"buildingType": 5, "index": 16, "type": 1})"), 0);
  while (world_.player.runningUpgrades() < world_.player.buildQueues()) {
    for (CityBuilding& building : world_.player.buildings) {
      if (building.end == 0 && world_.player.runningUpgrades() < world_.player.buildQueues())
        building.end = Clock::now() + 999;
    }
  }
  ask(100001, R"({"buildingType": 6, "index": 2, "type": 1})");
  EXPECT_FALSE(said_.contains(100001));
  int price = said_[100009]["gold"];
  EXPECT_EQ(said_[100009]["rs"], price);
  int64_t gold = world_.player.attr(Power::POWER_gold);
  EXPECT_EQ(ask(100010, "{}"), 0);
  EXPECT_EQ(world_.player.attr(Power::POWER_gold), gold - price);
  EXPECT_EQ(ask(100001, R"({"buildingType": 6, "index": 2, "type": 1})"), 0);
}

TEST_F(CityTimersTest, pullsDownWhatIsUpgradedAndKeepsTheTimeOfAutomaticBuilding) {
  EXPECT_EQ(ask(100005, R"({"buildingType": 4, "index": 18})"), 0);
  EXPECT_EQ(world_.player.field(18)->type, BuildingTypeConfig::EMPTY);
  EXPECT_EQ(left(TimerDefine::BUILDING_LEVEL_UP, 4, 18), 0);

  EXPECT_EQ(ask(100011, "{}"), 0);
  EXPECT_EQ(said_[100011]["type"], 1);
  int64_t time = left(TimerDefine::BUILD_AUTO_LEVLE_UP, 0, 0);
  EXPECT_EQ(time, 4 * 3600);
  passTime(60);
  EXPECT_EQ(ask(100012, R"({"type": 2})"), 0);
  EXPECT_EQ(said_[100012]["type"], 2);
  passTime(600);
  ask(30000, "{}");
  EXPECT_EQ(left(TimerDefine::BUILD_AUTO_LEVLE_UP, 0, 0), time - 60);
}

}  // namespace
