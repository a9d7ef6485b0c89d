// The client with its local server, whose class is called GameServer, against the stand-in server. That one plays the
// real one, which these tests call the game server.
#include "local_server/game_server.h"

#include <climits>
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
using Codes = ErrorCodeDefine;
using Types = BuildingTypeConfig;

using enum GameServer::Command;
constexpr auto kResourceIsShort = R"({"rs": -4})";

struct UpgradeRequest : BuildingPos {
  int type = int(BuildingProxy::PayType::RESOURCE), isAutoLv = 0;
  FIELDS(buildingType, index, type, isAutoLv)
};
struct OrderRequest : BuildingPos {
  int typeid_ = 0, num = 0;
  FIELDS(buildingType, index, typeid_, num)
};
struct CancelRequest : BuildingPos {
  int order = local::UPGRADE;
  FIELDS(buildingType, index, order)
};
struct SpeedUpRequest : BuildingPos {
  int order = local::UPGRADE, useType = SpeedUp::GOLD;
  FIELDS(buildingType, index, order, useType)
};
struct SwitchRequest {
  int type = 0;
  FIELDS(type)
};

// Buildings of the player's city. At login, the rising lumber camp has 240 seconds left of its upgrade, and the barracks
// have 150 left of an order of 100 men.
constexpr BuildingPos kIronMine{3, 17}, kLumberCamp{4, 15}, kRisingLumberCamp{4, 18}, kQuarry{5, 16};
constexpr BuildingPos kBarracks{Types::BARRACK, 2};
constexpr int kInfantry = 101;

class GameServerTest : public CityTest {
 protected:
  GameServerTest() {
    CountDownManager::init();
    LocalServer::setCurrent(&local_);
    for (int command :
         {UPGRADE_BUILDING, CANCEL, SPEED_UP, DEMOLISH, PRODUCE, OFFER_QUEUE, BUY_AUTO_BUILD, SWITCH_AUTO_BUILD}) {
      MsgCenter::addEventListener(NetEvent<Message>(command), handler(this, [this](const Message& message) {
                                    heardResults_.push_back(int(message.num("rs").value_or(INT_MIN)));
                                  }));
    }
  }
  ~GameServerTest() override { LocalServer::setCurrent(nullptr); }

  // What the client hears now comes from the local server: the game server hasn't even seen the request.
  template <int Command, class T>
  void ask(const T& request) {
    heardResults_.clear();
    NetChannel::send<Command>(request);
    Scheduler::callDue(0);
  }
  template <int Command, class T>
  std::vector<int> askAndHear(const T& request) {
    ask<Command>(request);
    return heardResults_;
  }
  // What the client hears when the game server has answered, too.
  std::vector<int> passTimeAndHear(double seconds = 0.5) {
    heardResults_.clear();
    passTime(seconds);
    return heardResults_;
  }

  int64_t gold() const { return attribute(Power::POWER_gold); }
  int64_t iron() const { return attribute(Power::POWER_iron); }
  int countInfantry() const { return army_.getSoldierCountById(kInfantry); }
  int64_t upgradeSecondsLeft(BuildingPos pos) const {
    return proxy<TimerMirror>().getRemainTime(TimerDefine::BUILDING_LEVEL_UP, pos.buildingType, pos.index);
  }

  SoldierProxy& army_ = proxy<SoldierProxy>();
  GameServer local_;
  std::vector<int> heardResults_;
};

TEST_F(GameServerTest, answersAheadOfTheGameServer) {
  Schemas::checkUses();
  logIn();

  const int64_t ironBefore = iron();
  EXPECT_THAT(askAndHear<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp}), ElementsAre(0));
  const int64_t paid = ironBefore - iron();
  EXPECT_GT(paid, 0);
  EXPECT_GT(upgradeSecondsLeft(kLumberCamp), 0);
  EXPECT_THAT(passTimeAndHear(), IsEmpty()) << "the game server agrees, so the client isn't told again";
  EXPECT_THAT(takeSentCommands(), ElementsAre(UPGRADE_BUILDING));
  EXPECT_EQ(ironBefore - iron(), paid);

  const int64_t goldBefore = gold();
  EXPECT_THAT(askAndHear<SPEED_UP>(SpeedUpRequest{kLumberCamp}), ElementsAre(0));
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 0);
  const int64_t cost = goldBefore - gold();
  passTime(0.5);
  EXPECT_EQ(goldBefore - gold(), cost);

  constexpr int upgradeIsOver = Codes::M100004_2;
  EXPECT_THAT(askAndHear<SPEED_UP>(SpeedUpRequest{kLumberCamp}), ElementsAre(upgradeIsOver));
  EXPECT_THAT(passTimeAndHear(), IsEmpty());
  EXPECT_THAT(takeSentCommands(), ElementsAre(SPEED_UP, SPEED_UP)) << "both servers agree, so nothing else is asked";
}

TEST_F(GameServerTest, takesBackWhatTheGameServerRefuses) {
  logIn();
  server_.answer(UPGRADE_BUILDING, kResourceIsShort);
  const int64_t ironBefore = iron();
  EXPECT_THAT(askAndHear<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp}), ElementsAre(0));
  EXPECT_LT(iron(), ironBefore);

  EXPECT_THAT(passTimeAndHear(), ElementsAre(Codes::M100001_4));
  EXPECT_EQ(ui_->messages.back(), "资源不足");
  EXPECT_EQ(iron(), ironBefore);
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 0);
  EXPECT_THAT(takeSentCommands(), ElementsAre(UPGRADE_BUILDING, BUILDINGS))
      << "after a difference all buildings are asked for";

  server_.answerByRules(UPGRADE_BUILDING);
  EXPECT_THAT(askAndHear<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp}), ElementsAre(0));
  EXPECT_THAT(passTimeAndHear(), IsEmpty());
}

TEST_F(GameServerTest, outlivesAListThatIsOlderThanARequest) {
  logIn();
  server_.beLate(0.5);
  server_.answer(UPGRADE_BUILDING, kResourceIsShort);
  ask<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp});
  passTime(0.6);  // the upgrade is refused, and the list of buildings on its way

  EXPECT_THAT(askAndHear<DEMOLISH>(kQuarry), ElementsAre(0));
  passTime(3);
  constexpr int noSuchBuilding = Codes::M100005_1;
  EXPECT_THAT(askAndHear<DEMOLISH>(kQuarry), ElementsAre(noSuchBuilding));
}

// The price was never paid on the game server, which has told its amounts meanwhile: a refusal doesn't give it back.
TEST_F(GameServerTest, believesTheGameServersAmounts) {
  logIn();
  server_.ignore(UPGRADE_BUILDING);
  ask<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp});
  server_.push(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 202, "value": 5000}]})");
  passTime(0.5);
  server_.push(UPGRADE_BUILDING, kResourceIsShort);
  passTime(0.5);
  EXPECT_EQ(iron(), 5000);

  server_.push(BuildingProxy::ASK_FOR_RESOURCES, R"({"rs": 0, "diffs": [{"typeid": 202, "value": 0}]})");
  passTime(0.5);
  EXPECT_THAT(askAndHear<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp}), ElementsAre(Codes::M100001_4));
}

TEST_F(GameServerTest, asksForTheBuildingsWhenNoAnswerComes) {
  logIn();
  server_.ignore(SPEED_UP);
  const int64_t goldBefore = gold();
  ask<SPEED_UP>(SpeedUpRequest{kRisingLumberCamp});
  passTime(10);
  ask<SPEED_UP>(SpeedUpRequest{kBarracks, 1});
  passTime(4.5);
  EXPECT_LT(gold(), goldBefore);
  EXPECT_THAT(takeSentCommands(), ElementsAre(SPEED_UP, SPEED_UP)) << "neither is sent again";

  passTime(1);
  EXPECT_EQ(upgradeSecondsLeft(kRisingLumberCamp), 225) << "as if nobody had asked to speed it up";
  EXPECT_THAT(takeSentCommands(), IsEmpty()) << "the list of buildings has to wait for the other answer";

  passTime(10);
  EXPECT_THAT(takeSentCommands(), ElementsAre(BUILDINGS));
  EXPECT_EQ(gold(), goldBefore);
}

// A refusal brings back the building as it was, with an order that has ended meanwhile.
TEST_F(GameServerTest, handsOutNothingTwice) {
  logIn();
  server_.ignore({NetChannel::TIMERS, BUILDINGS, PRODUCE});
  const int before = countInfantry();
  passTime(145);
  ask<PRODUCE>(OrderRequest{kBarracks, kInfantry, 10});
  passTime(8);
  EXPECT_EQ(countInfantry(), before + 100);

  server_.push(PRODUCE, R"({"rs": -2})");
  passTime(0.5);
  constexpr int noSuchOrder = 9;
  ask<CANCEL>(CancelRequest{kBarracks, noSuchOrder});
  EXPECT_EQ(countInfantry(), before + 100);
}

TEST_F(GameServerTest, handsOutNothingTwiceThatTheGameServerStillMakes) {
  logIn();
  server_.ignore(BuildingProxy::CONFIRM_ORDER);
  server_.answer(UPGRADE_BUILDING, kResourceIsShort);
  const int before = countInfantry();
  passTime(152);
  EXPECT_EQ(countInfantry(), before + 100);

  ask<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp});
  passTime(3);
  EXPECT_THAT(takeSentCommands(), Contains(BUILDINGS));
  EXPECT_EQ(countInfantry(), before + 100);
}

// On a slow link the game server's list of buildings is old when it comes, and tells of orders that end later than they
// do.
TEST_F(GameServerTest, handsOutNothingTwiceWhenTheLinkIsSlow) {
  logIn();
  server_.beLate(4);
  server_.answer(UPGRADE_BUILDING, kResourceIsShort);
  const int before = countInfantry();
  ask<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp});
  passTime(170);
  EXPECT_THAT(takeSentCommands(), Contains(BUILDINGS));
  EXPECT_EQ(countInfantry(), before + 100);
}

TEST_F(GameServerTest, deliversWhatIsDoneInItsTime) {
  logIn();
  EXPECT_THAT(askAndHear<PRODUCE>(OrderRequest{kBarracks, kInfantry, 10}), ElementsAre(0));
  EXPECT_THAT(passTimeAndHear(), IsEmpty());
  constexpr int orderBetween = 2;  // of other soldiers
  EXPECT_THAT(askAndHear<CANCEL>(CancelRequest{kBarracks, orderBetween}), ElementsAre(0));
  EXPECT_THAT(passTimeAndHear(), IsEmpty());

  const int before = countInfantry();
  server_.ignore(NetChannel::TIMERS);
  passTime(152);
  EXPECT_EQ(countInfantry(), before + 100);
  passTime(60);
  EXPECT_EQ(countInfantry(), before + 110);
  EXPECT_THAT(takeSentCommands(), testing::Not(Contains(BUILDINGS)));
}

TEST_F(GameServerTest, asksTheGameServerForEachAutomaticUpgrade) {
  logIn();
  EXPECT_THAT(askAndHear<BUY_AUTO_BUILD>(None{}), IsEmpty()) << "from now on the game server alone answers";
  EXPECT_THAT(passTimeAndHear(), ElementsAre(0, 0));
  EXPECT_TRUE(server_.wasSent(UPGRADE_BUILDING, R"({"buildingType": 3, "index": 17, "isAutoLv": 1})"))
      << "the mine has the lowest level";
  EXPECT_GT(upgradeSecondsLeft(kIronMine), 0);

  passTime(245);  // the upgrade that ran at login ends, and its queue is free again
  EXPECT_TRUE(server_.wasSent(UPGRADE_BUILDING, R"({"buildingType": 4, "index": 18, "isAutoLv": 1})"));
  EXPECT_GT(upgradeSecondsLeft(kIronMine), 0);

  constexpr int off = 2;
  EXPECT_THAT(askAndHear<SWITCH_AUTO_BUILD>(SwitchRequest{off}), IsEmpty());
  EXPECT_THAT(passTimeAndHear(), ElementsAre(0));
  takeSentCommands();
  EXPECT_THAT(askAndHear<CANCEL>(CancelRequest{kIronMine}), ElementsAre(0)) << "the local server has kept up meanwhile";
  EXPECT_THAT(passTimeAndHear(20), IsEmpty());
  EXPECT_THAT(takeSentCommands(), testing::Not(Contains(UPGRADE_BUILDING)));
}

TEST_F(GameServerTest, doesNotInsistOnWhatIsRefused) {
  logIn();
  server_.answer(UPGRADE_BUILDING, kResourceIsShort);
  ask<BUY_AUTO_BUILD>(None{});
  passTime(3);
  EXPECT_LE(std::ranges::count(takeSentCommands(), UPGRADE_BUILDING), 2);  // once more after the price was given back
}

TEST_F(GameServerTest, followsWhatTheScreensDo) {
  logIn();
  server_.ignore(SPEED_UP);
  ask<SPEED_UP>(SpeedUpRequest{kLumberCamp});
  city_.upgrade(kIronMine, BuildingProxy::PayType::RESOURCE);
  city_.cancelProduction(kBarracks, 1);
  passTime(0.5);
  server_.push(SPEED_UP, R"({"rs": -2})");  // until this answer the two cities aren't compared
  passTime(0.5);

  constexpr int isUpgrading = Codes::M100001_2;
  EXPECT_THAT(askAndHear<UPGRADE_BUILDING>(UpgradeRequest{kIronMine}), ElementsAre(isUpgrading));
  const int before = countInfantry();
  passTime(200);
  EXPECT_EQ(countInfantry(), before);
}

TEST_F(GameServerTest, beginsAnewWithEachLogin) {
  logIn();
  server_.ignore(UPGRADE_BUILDING);
  ask<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp});
  server_.drop();
  passTime(0.5);

  ui_->boxes.clear();
  server_.answerByRules(UPGRADE_BUILDING);
  connect();
  logIn();
  EXPECT_EQ(upgradeSecondsLeft(kLumberCamp), 0);
  EXPECT_THAT(askAndHear<UPGRADE_BUILDING>(UpgradeRequest{kLumberCamp}), ElementsAre(0));
  EXPECT_THAT(passTimeAndHear(20), IsEmpty());
  EXPECT_THAT(takeSentCommands(), testing::Not(Contains(BUILDINGS))) << "nothing of the old link is awaited any more";
}

// Whatever is asked of both servers, they agree on what the city is and has.
TEST_F(GameServerTest, agreesWithTheGameServer) {
  logIn();
  std::mt19937 dice(7);
  auto roll = [&dice](int from, int to) { return std::uniform_int_distribution(from, to)(dice); };
  constexpr int producers = 4;  // the first ones of these
  std::vector<BuildingPos> places{kBarracks,
                                  {Types::SCIENCE, 12},
                                  {Types::REFORM, 4},
                                  {Types::MAKE, 11},
                                  {Types::COMMAND, 1},
                                  {Types::WAREHOUSE, 9},
                                  {3, 19},
                                  {4, 20}};
  for (const Building& field : city_.getAllOutdoorBuilding())
    if (field->buildingType > 0) places.push_back({field->buildingType, field->index});

  for (int i = 0; i < 150; ++i) {
    if (roll(0, 39) == 0) passTime(601);
    NetChannel::send<BuildingProxy::ASK_FOR_RESOURCES>();
    passTime(0.1);

    const int chance = roll(0, 9);
    const int last = chance < 5 ? producers - 1 : int(places.size()) - 1;
    const BuildingPos place = places[size_t(roll(0, last))];
    const int order = roll(0, 1) ? local::UPGRADE : roll(1, 4);
    if (chance < 4) {
      const int science = roll(1, 17), soldier = 100 * roll(1, 4) + 1, reformed = 100 * roll(1, 4) + 2, item = 3031;
      const std::array products{science, soldier, reformed, item};  // by type, from the academy on
      const int product = products[size_t(place.buildingType - Types::SCIENCE) % products.size()];
      ask<PRODUCE>(OrderRequest{place, product, roll(1, 20)});
    } else if (chance < 7) {
      ask<UPGRADE_BUILDING>(UpgradeRequest{place, roll(1, 2)});
    } else if (chance < 9) {
      ask<SPEED_UP>(SpeedUpRequest{place, order, roll(1, 4)});
    } else {
      ask<CANCEL>(CancelRequest{place, order});
    }

    const int64_t goldBefore = gold(), ironBefore = iron();
    const int infantryBefore = countInfantry();
    EXPECT_THAT(passTimeAndHear(0.1), IsEmpty()) << i;
    EXPECT_EQ(gold(), goldBefore) << i;
    EXPECT_NEAR(double(iron()), double(ironBefore), 100) << i;
    EXPECT_EQ(countInfantry(), infantryBefore) << i;
  }
}

}  // namespace
