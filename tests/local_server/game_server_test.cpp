// The client with the local server attached, against the stand-in server, which plays the real one.
#include "local_server/game_server.h"
#include <random>

#include "game/count_down_manager.h"
#include "game/error_code_define.h"
#include "game/local_server.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/start/timer_mirror.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

struct UpgradeRequest {
  int buildingType = 0, index = 0, type = 1, isAutoLv = 0;
  FIELDS(buildingType, index, type, isAutoLv)
};
struct OrderRequest {
  int buildingType = 0, index = 0, typeid_ = 0, num = 0;
  FIELDS(buildingType, index, typeid_, num)
};
struct CancelRequest {
  int buildingType = 0, index = 0, order = -1;
  FIELDS(buildingType, index, order)
};
struct SpeedUpRequest {
  int buildingType = 0, index = 0, order = -1, useType = 1;
  FIELDS(buildingType, index, order, useType)
};
struct SwitchRequest {
  int type = 0;
  FIELDS(type)
};

class GameServerTest : public CityTest {
 protected:
  GameServerTest() {
    CountDownManager::init();
    LocalServer::setCurrent(&local_);
    for (int command : {100001, 100003, 100004, 100005, 100006, 100009, 100011, 100012}) {
      MsgCenter::addEventListener(NetEvent<Message>(command), handler(this, [this](const Message& message) {
                                    heard_.push_back(int(message.num("rs").value_or(INT_MIN)));
                                  }));
    }
  }
  ~GameServerTest() override { LocalServer::setCurrent(nullptr); }

  // Asks, and returns the results that the client hears before the game server has even seen the request.
  template <int Command, class T>
  std::vector<int> request(const T& body) {
    heard_.clear();
    NetChannel::send<Command>(body);
    Scheduler::callDue(0);
    return std::exchange(heard_, {});
  }
  // What the client hears when the game server has answered, too.
  std::vector<int> later(double seconds = 0.5) {
    heard_.clear();
    passTime(seconds);
    return std::exchange(heard_, {});
  }
  int64_t iron() const { return attribute(Power::POWER_iron); }
  int64_t left(int kind, int small, int other) const { return proxy<TimerMirror>().getRemainTime(kind, small, other); }
  int64_t upgradeLeft(BuildingPos pos) const {
    return left(TimerDefine::BUILDING_LEVEL_UP, pos.buildingType, pos.index);
  }

  static constexpr BuildingPos mine{3, 17}, woods{4, 15}, barracks{9, 2};
  SoldierProxy& army_ = proxy<SoldierProxy>();
  GameServer local_;
  std::vector<int> heard_;
};

TEST_F(GameServerTest, answersAheadOfTheGameServer) {
  Schemas::checkUses();
  logIn();
  const int64_t before = iron();
  EXPECT_THAT(request<100001>(UpgradeRequest{4, 15}), ElementsAre(0));
  const int64_t paid = before - iron();
  EXPECT_GT(paid, 0);
  EXPECT_GT(upgradeLeft(woods), 0);
  EXPECT_THAT(later(), IsEmpty());  // the game server agrees, which the client isn't told again
  EXPECT_THAT(takeSentCommands(), ElementsAre(100001));
  EXPECT_EQ(before - iron(), paid);

  const int64_t gold = attribute(Power::POWER_gold);
  EXPECT_THAT(request<100004>(SpeedUpRequest{4, 15}), ElementsAre(0));
  EXPECT_EQ(upgradeLeft(woods), 0);
  const int64_t cost = gold - attribute(Power::POWER_gold);
  later();
  EXPECT_EQ(gold - attribute(Power::POWER_gold), cost);
  EXPECT_THAT(request<100004>(SpeedUpRequest{4, 15}), ElementsAre(ErrorCodeDefine::M100004_2));
  EXPECT_THAT(later(), IsEmpty());
  EXPECT_THAT(takeSentCommands(), ElementsAre(100004, 100004));  // both agree, so nothing else is asked
}

TEST_F(GameServerTest, takesBackWhatTheGameServerRefuses) {
  logIn();
  server_.answer(100001, R"({"rs": -4})");
  const int64_t before = iron();
  EXPECT_THAT(request<100001>(UpgradeRequest{4, 15}), ElementsAre(0));
  EXPECT_LT(iron(), before);
  EXPECT_THAT(later(), ElementsAre(-4));
  EXPECT_EQ(ui_->messages.back(), "资源不足");
  EXPECT_EQ(iron(), before);
  EXPECT_EQ(upgradeLeft(woods), 0);
  EXPECT_THAT(takeSentCommands(), ElementsAre(100001, 100000));  // the list of all buildings is asked for, to be sure
  server_.answerByRules(100001);
  EXPECT_THAT(request<100001>(UpgradeRequest{4, 15}), ElementsAre(0));
  EXPECT_THAT(later(), IsEmpty());
}

TEST_F(GameServerTest, outlivesAListThatIsOlderThanARequest) {
  logIn();
  server_.beLate(0.5);
  server_.answer(100001, R"({"rs": -4})");
  request<100001>(UpgradeRequest{4, 15});
  later(0.6);  // the upgrade is refused, and the list of buildings on its way
  EXPECT_THAT(request<100005>(BuildingPos{5, 16}), ElementsAre(0));
  later(3);
  EXPECT_THAT(request<100005>(BuildingPos{5, 16}), ElementsAre(ErrorCodeDefine::M100005_1));  // the building is gone
}

// The price was never paid on the game server, which has told its amounts meanwhile: a refusal doesn't give it back.
TEST_F(GameServerTest, believesTheGameServersAmounts) {
  logIn();
  server_.answer(100001, "null");
  request<100001>(UpgradeRequest{4, 15});
  server_.push(20002, R"({"diffs": [{"typeid": 202, "value": 5000}]})");
  later();
  server_.push(100001, R"({"rs": -4})");
  later();
  EXPECT_EQ(iron(), 5000);
  server_.push(280015, R"({"rs": 0, "diffs": [{"typeid": 202, "value": 0}]})");
  later();
  EXPECT_THAT(request<100001>(UpgradeRequest{4, 15}), ElementsAre(ErrorCodeDefine::M100001_4));
}

TEST_F(GameServerTest, asksForTheBuildingsWhenNoAnswerComes) {
  logIn();
  server_.answer(100004, "null");
  const int64_t gold = attribute(Power::POWER_gold);
  request<100004>(SpeedUpRequest{4, 18});
  later(10);
  request<100004>(SpeedUpRequest{9, 2, 1});
  later(4.5);
  EXPECT_LT(attribute(Power::POWER_gold), gold);
  EXPECT_THAT(takeSentCommands(), ElementsAre(100004, 100004));  // neither is sent again
  later(1);
  EXPECT_EQ(upgradeLeft({4, 18}), 225);        // as if it had never been asked for
  EXPECT_THAT(takeSentCommands(), IsEmpty());  // the list of buildings has to wait for the other answer
  later(10);
  EXPECT_THAT(takeSentCommands(), ElementsAre(100000));
  EXPECT_EQ(attribute(Power::POWER_gold), gold);
}

// A refusal brings back the building as it was, with an order that has ended meanwhile.
TEST_F(GameServerTest, handsOutNothingTwice) {
  logIn();
  for (int command : {30000, 100000, 100006}) server_.answer(command, "null");
  const int before = army_.getSoldierCountById(101);
  later(145);
  request<100006>(OrderRequest{9, 2, 101, 10});
  later(8);
  EXPECT_EQ(army_.getSoldierCountById(101), before + 100);
  server_.push(100006, R"({"rs": -2})");
  later();
  request<100003>(CancelRequest{9, 2, 9});
  EXPECT_EQ(army_.getSoldierCountById(101), before + 100);
}

TEST_F(GameServerTest, handsOutNothingTwiceThatIsStillBeingMadeThere) {
  logIn();
  server_.answer(280007, "null");  // the game server doesn't say whether the order is done
  server_.answer(100001, R"({"rs": -4})");
  const int before = army_.getSoldierCountById(101);
  later(152);
  EXPECT_EQ(army_.getSoldierCountById(101), before + 100);
  request<100001>(UpgradeRequest{4, 15});
  later(3);
  EXPECT_THAT(takeSentCommands(), Contains(100000));
  EXPECT_EQ(army_.getSoldierCountById(101), before + 100);
}

// On a slow link the game server's list of buildings is old when it comes, and tells of orders that end later than they do.
TEST_F(GameServerTest, handsOutNothingTwiceWhenTheLinkIsSlow) {
  logIn();
  server_.beLate(4);
  server_.answer(100001, R"({"rs": -4})");
  const int before = army_.getSoldierCountById(101);
  request<100001>(UpgradeRequest{4, 15});
  later(170);
  EXPECT_THAT(takeSentCommands(), Contains(100000));
  EXPECT_EQ(army_.getSoldierCountById(101), before + 100);
}

TEST_F(GameServerTest, deliversWhatIsDoneInItsTime) {
  logIn();
  EXPECT_THAT(request<100006>(OrderRequest{9, 2, 101, 10}), ElementsAre(0));
  EXPECT_THAT(later(), IsEmpty());
  EXPECT_THAT(request<100003>(CancelRequest{9, 2, 2}), ElementsAre(0));
  EXPECT_THAT(later(), IsEmpty());
  const int before = army_.getSoldierCountById(101);
  server_.answer(30000, "null");
  later(152);
  EXPECT_EQ(army_.getSoldierCountById(101), before + 100);
  later(60);
  EXPECT_EQ(army_.getSoldierCountById(101), before + 110);
  EXPECT_THAT(takeSentCommands(), testing::Not(Contains(100000)));
}

TEST_F(GameServerTest, asksTheGameServerForWhatBuildsByItself) {
  logIn();
  EXPECT_THAT(request<100011>(None{}), IsEmpty());  // from now on the game server alone answers
  EXPECT_THAT(later(), ElementsAre(0, 0));
  EXPECT_TRUE(server_.wasSent(100001, R"({"buildingType": 3, "index": 17, "isAutoLv": 1})"));  // the lowest level
  EXPECT_GT(upgradeLeft(mine), 0);
  later(245);  // by then the other queue is free again
  EXPECT_TRUE(server_.wasSent(100001, R"({"buildingType": 4, "index": 18, "isAutoLv": 1})"));
  const int64_t left = upgradeLeft(mine);
  EXPECT_GT(left, 0);
  EXPECT_THAT(request<100012>(SwitchRequest{2}), IsEmpty());
  EXPECT_THAT(later(), ElementsAre(0));
  takeSentCommands();
  EXPECT_THAT(request<100003>(CancelRequest{3, 17}), ElementsAre(0));  // the local server has kept up meanwhile
  EXPECT_THAT(later(20), IsEmpty());
  EXPECT_THAT(takeSentCommands(), testing::Not(Contains(100001)));
}

TEST_F(GameServerTest, doesNotInsistOnWhatIsRefused) {
  logIn();
  server_.answer(100001, R"({"rs": -4})");
  request<100011>(None{});
  later(3);
  EXPECT_LE(std::ranges::count(takeSentCommands(), 100001), 2);  // a second time after the price was given back
}

TEST_F(GameServerTest, followsWhatTheScreensDo) {
  logIn();
  server_.answer(100004, "null");
  request<100004>(SpeedUpRequest{4, 15});
  city_.upgrade(mine, BuildingProxy::PayType::RESOURCE);
  city_.cancelProduction(barracks, 1);
  later();
  server_.push(100004, R"({"rs": -2})");  // until this answer the two cities aren't compared
  later();
  EXPECT_THAT(request<100001>(UpgradeRequest{3, 17}), ElementsAre(ErrorCodeDefine::M100001_2));
  const int men = army_.getSoldierCountById(101);
  later(200);
  EXPECT_EQ(army_.getSoldierCountById(101), men);
}

TEST_F(GameServerTest, beginsAnewWithEachLogin) {
  logIn();
  server_.answer(100001, "null");
  request<100001>(UpgradeRequest{4, 15});
  server_.drop();
  passTime(0.5);
  ui_->boxes.clear();
  server_.answerByRules(100001);
  connect();
  logIn();
  EXPECT_EQ(upgradeLeft(woods), 0);
  EXPECT_THAT(request<100001>(UpgradeRequest{4, 15}), ElementsAre(0));
  EXPECT_THAT(later(20), IsEmpty());
}

// Whatever is asked of both servers, they agree on what the city is and has.
TEST_F(GameServerTest, agreesWithTheGameServer) {
  logIn();
  std::mt19937 dice(7);
  auto roll = [&dice](int from, int to) { return std::uniform_int_distribution(from, to)(dice); };
  std::vector<BuildingPos> places{barracks, {8, 12}, {10, 4}, {11, 11}, {1, 1}, {7, 9}, {3, 19}, {4, 20}};
  for (const Building& field : city_.getAllOutdoorBuilding())
    if (field->buildingType > 0) places.push_back({field->buildingType, field->index});
  for (int i = 0; i < 150; ++i) {
    if (roll(0, 39) == 0) passTime(601);
    NetChannel::send<280015>();  // tells what the city has yielded
    passTime(0.1);
    const int chance = roll(0, 9);
    const auto [type, index] = places[size_t(roll(0, chance < 5 ? 3 : int(places.size()) - 1))];
    const int order = roll(0, 1) ? -1 : roll(1, 4);
    if (chance < 4) {
      request<100006>(OrderRequest{
          type, index, std::array{roll(1, 17), roll(1, 4) * 100 + 1, roll(1, 4) * 100 + 2, 3031}[size_t(type - 8) & 3],
          roll(1, 20)});
    } else if (chance < 7) {
      request<100001>(UpgradeRequest{type, index, roll(1, 2)});
    } else if (chance < 9) {
      request<100004>(SpeedUpRequest{type, index, order, roll(1, 4)});
    } else {
      request<100003>(CancelRequest{type, index, order});
    }
    const int64_t gold = attribute(Power::POWER_gold);
    const int64_t iron = this->iron();
    const int64_t men = army_.getSoldierCountById(101);
    EXPECT_THAT(later(0.1), IsEmpty()) << i;
    EXPECT_EQ(attribute(Power::POWER_gold), gold) << i;
    EXPECT_NEAR(double(this->iron()), double(iron), 100) << i;
    EXPECT_EQ(army_.getSoldierCountById(101), men) << i;
  }
}

}  // namespace
