// The stand-in server's armies on the road: what they meet, and who comes to the player's city.
#include <gtest/gtest.h>

#include "framework/config_data_manager.h"
#include "game/proxy/army/march_proxy.h"
#include "game/world_layout.h"
#include "platform/core/clock.h"
#include "platform/core/until_restart.h"
#include "server/modules/army/teams.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

class RoadTest : public testing::Test {
 protected:
  explicit RoadTest(const std::string& player = "player") : world_(player) {
    world_.player.add({Kind::Soldier, 101, 5000});
    world_.player.add(Power::POWER_crusadeEnergy, 20);
  }
  ~RoadTest() override { resetServices(); }

  int ask(int command, const Json& request) {
    auto answers = world_.handle(command, request);
    int rs = answers.front().second["rs"];
    answers.pop_front();
    keep(answers);
    return rs;
  }
  int attack(WorldTile place, int num = 1000) {
    return ask(80001, {{"team", {{{"post", 1}, {"typeid", 101}, {"num", num}}}}, {"x", place.x}, {"y", place.y}});
  }
  void passTime(int64_t seconds) {
    Clock::step(double(seconds));
    keep(world_.poll());
  }
  void keep(const std::deque<std::pair<int, Json>>& messages) {
    for (const auto& [command, message] : messages) said_[command] = message;
  }
  Json logIn() { return world_.handle(20000, Json::object()).front().second; }

  WorldTile mine() {  // a weak mine near home
    WorldTile home{world_.player.info["worldTileX"], world_.player.info["worldTileY"]};
    for (int x = home.x - 15; x < home.x + 15; ++x) {
      for (int y = home.y - 15; y < home.y + 15; ++y) {
        if (WorldLayout::getTileByPos(x, y).level == 1 && !WorldLayout::isLockPos(x, y) && !world_.cast.at({x, y}))
          return {x, y};
      }
    }
    return {};
  }

  bool isTold(WorldTile at) {  // on the map
    const Json tiles = world_.handle(80000, {{"x", at.x}, {"y", at.y}}).front().second["worldTileInfos"];
    return std::ranges::any_of(tiles, [at](const Json& tile) { return tile["x"] == at.x && tile["y"] == at.y; });
  }

  const struct Time {
    Time() { Clock::stepByHand(1'700'000'000); }
  } time_;
  World world_;
  std::map<int, Json> said_;  // the last message of each command
};

TEST_F(RoadTest, fightsGathersAndComesHomeWithItsReport) {
  for (CityBuilding& building : world_.player.buildings) building.orders.clear();  // nobody is trained meanwhile
  int64_t before = world_.player.held(Kind::Soldier, 101);
  ASSERT_EQ(attack(mine()), 0);
  EXPECT_EQ(world_.player.held(Kind::Soldier, 101), before - 1000);
  passTime(said_[80104]["taskTeamInfo"]["totalTime"]);
  Json report = said_[160007]["mails"][0];
  EXPECT_EQ(report["typeState"], 0);
  EXPECT_EQ(logIn()["mails"].back(), report);
  Json infos = world_.handle(160001, {{"id", report["id"]}}).front().second["info"]["infos"];
  EXPECT_EQ(infos["lostSerPanel"]["attackItem"]["lostInfo"][0]["allNum"], 1000);
  EXPECT_EQ(ask(160005, {{"battleId", infos["battleId"]}}), 0);
  EXPECT_EQ(said_[50000]["battle"]["id"], infos["battleId"]);

  Json team = said_[80104]["taskTeamInfo"];
  ASSERT_EQ(team["type"], int(March::GATHER));
  EXPECT_TRUE(isTold(mine()));
  int resource = 200 + WorldLayout::getTileByPos(mine().x, mine().y).restype;
  int64_t held = world_.player.attr(resource);
  passTime(team["load"].get<int64_t>() + 7200);
  EXPECT_EQ(said_[80103]["id"], team["id"]);
  EXPECT_FALSE(isTold(mine()));  // else the client would take it for somebody's
  EXPECT_GE(world_.player.attr(resource), held + team["load"].get<int64_t>());
  int64_t home = world_.player.held(Kind::Soldier, 101);
  EXPECT_EQ(home + world_.player.wounded[101], before);
}

TEST_F(RoadTest, countsWhoeverBringsSomethingHome) {
  for (int seconds : {0, 60}) {
    ASSERT_EQ(attack(mine()), 0);
    passTime(said_[80104]["taskTeamInfo"]["totalTime"]);
    passTime(seconds);
    Json home = said_[80104]["taskTeamInfo"]["id"];
    ASSERT_EQ(ask(80004, {{"id", home.is_string() ? home : Json(home.dump())}}), 0);
    EXPECT_EQ((world_.player.deeds[{Player::GATHER, 0}]), seconds > 0);
  }
}

TEST_F(RoadTest, robsAWeakPlayerAndLosesToAStrongOne) {
  struct Case {
    const char* who;
    bool isWon;
  };
  for (auto [name, isWon] : {Case{"黄巾游勇", true}, Case{"关羽", false}}) {
    SCOPED_TRACE(name);
    world_.player.add(Power::POWER_iron, 1'000'000'000);  // a full store: the city itself adds nothing
    int64_t iron = world_.player.attr(Power::POWER_iron);
    ASSERT_EQ(attack(world_.cast.find(name)->city, 2000), 0);
    EXPECT_EQ(said_[80104]["taskTeamInfo"]["name"], name);
    passTime(3600);
    EXPECT_EQ(said_[160007]["mails"][0]["name"], name);
    EXPECT_EQ(said_[160007]["mails"][0]["typeState"], isWon ? 0 : 1);
    EXPECT_EQ(world_.player.attr(Power::POWER_iron) >= iron + 1000, isWon);
    EXPECT_TRUE(logIn()["list"].empty());
  }
  EXPECT_EQ(said_[80018]["times"], 2);  // his own protection is over
  EXPECT_GT(world_.player.wounded[101], 0);
}

TEST_F(RoadTest, turnsBackFromWhoIsAFellowByThen) {
  auto who = std::ranges::find_if(world_.cast.others(), [](const auto& one) { return one.legionName() == "江东水师"; });
  ASSERT_EQ(attack(who->city), 0);
  ASSERT_EQ(ask(220102, {{"id", who->legion->id}, {"type", 1}}), 0);
  ASSERT_TRUE(who->isIn(world_.player.info["legionName"]));
  passTime(said_[80104]["taskTeamInfo"]["totalTime"]);
  EXPECT_EQ(said_[80104]["taskTeamInfo"]["type"], int(March::RETURN));
  EXPECT_EQ(world_.player.done(Player::ATTACK_CITY), 0);
}

TEST_F(RoadTest, tellsWhyItComesBackFromRebelsWhoHaveGone) {
  constexpr int lastMinuteOfTheRaid = 960, way = 120;
  passTime(lastMinuteOfTheRaid);
  const Json rebels = world_.handle(400000, Json::object()).front().second["rebelArmyMobinfos"][0];
  ASSERT_EQ(attack({rebels["x"], rebels["y"]}), 0);
  said_.clear();
  passTime(way);
  EXPECT_EQ(said_[160007]["mails"][0]["title"], "无功而返");
}

TEST_F(RoadTest, refusesWhatCantBe) {
  WorldTile home{world_.player.info["worldTileX"], world_.player.info["worldTileY"]};
  EXPECT_EQ(attack(home), -4);
  EXPECT_EQ(attack(mine(), 0), -1);
  EXPECT_EQ(ask(80012, {{"x", -2'000'000'000}, {"y", 2'000'000'000}}), 0);  // off the map: the way has no end
  int half = int(world_.player.held(Kind::Soldier, 101) / 2);
  Json team{{{"post", 1}, {"typeid", 101}, {"num", half + 1}}, {{"post", 2}, {"typeid", 101}, {"num", half + 1}}};
  EXPECT_EQ(ask(80001, {{"team", team}, {"x", mine().x}, {"y", mine().y}}), -1);
  int vipLevel = int(world_.player.attr(Power::POWER_vipLevel));
  int limit = ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", vipLevel}}).num("troopCount");
  for (int i = 0; i < limit; ++i) ASSERT_EQ(attack(mine(), 10), 0);
  EXPECT_EQ(attack(mine(), 10), -3);
}

TEST_F(RoadTest, eatsAndHasNothingToDoWhereAnotherTeamGathers) {
  int64_t food = world_.player.attr(Power::POWER_food);
  ASSERT_EQ(attack(mine()), 0);
  EXPECT_EQ(world_.player.attr(Power::POWER_food), food - 1000);
  passTime(said_[80104]["taskTeamInfo"]["totalTime"]);
  ASSERT_EQ(said_[80104]["taskTeamInfo"]["type"], int(March::GATHER));
  ASSERT_EQ(attack(mine()), 0);
  passTime(said_[80104]["taskTeamInfo"]["totalTime"]);
  EXPECT_EQ(said_[80104]["taskTeamInfo"]["type"], int(March::RETURN));
  world_.player.settle(Clock::now());
  world_.player.add(Power::POWER_food, 999 - world_.player.attr(Power::POWER_food));
  EXPECT_EQ(attack(mine()), -6);
}

// A team doesn't leap to its target before it turns back.
TEST_F(RoadTest, turnsBackWhereItIs) {
  ASSERT_EQ(attack(world_.cast.find("关羽")->city), 0);
  const Json out = said_[80104]["taskTeamInfo"];
  int whole = out["totalTime"];
  passTime(whole / 4);
  ASSERT_EQ(ask(80017, {{"id", out["id"].dump()}}), 0);
  const Json& back = said_[80104]["taskTeamInfo"];
  EXPECT_EQ(back["startx"], out["x"]);
  EXPECT_EQ(back["totalTime"], whole);
  EXPECT_EQ(back["alreadyTime"], whole - whole / 4);
  passTime(whole / 4);
  EXPECT_EQ(said_[80103]["id"], out["id"]);
}

TEST_F(RoadTest, isNotBuiltOverWhenTheCityMoves) {
  Json camp = logIn()["banditDungeonInfos"][0];
  world_.player.add({Kind::Item, 3311, 1});
  ASSERT_EQ(ask(80005, {{"x", camp["x"]}, {"y", camp["y"]}}), 0);
  for (const Json& one : said_[340002]["infos"])
    EXPECT_NE((WorldTile{one["x"], one["y"]}), (WorldTile{camp["x"], camp["y"]}));
  EXPECT_EQ(said_[340002]["infos"].size(), 3u);
}

// A team that is out when the city moves finds its way to the new place, as soon as it would have been at the old one.
TEST_F(RoadTest, comesHomeToACityThatHasMoved) {
  int64_t before = world_.player.held(Kind::Soldier, 101);
  ASSERT_EQ(attack(world_.cast.find("黄巾游勇")->city), 0);
  passTime(said_[80104]["taskTeamInfo"]["totalTime"]);
  ASSERT_EQ(said_[80104]["taskTeamInfo"]["type"], int(March::RETURN));
  int64_t left = said_[80104]["taskTeamInfo"]["totalTime"];
  passTime(10);
  world_.player.add({Kind::Item, 3311, 1});
  WorldTile to{200, 60};
  while (!WorldLayout::isFree(to.x, to.y)) ++to.x;
  said_.clear();
  ASSERT_EQ(ask(80005, {{"x", to.x}, {"y", to.y}}), 0);
  const Json& team = said_[80104]["taskTeamInfo"];
  EXPECT_EQ((WorldTile{team["x"], team["y"]}), to);
  EXPECT_EQ(team["totalTime"].get<int64_t>() - team["alreadyTime"].get<int64_t>(), left - 10);
  EXPECT_LT(world_.player.held(Kind::Soldier, 101), before - 900);
  passTime(left - 10);
  EXPECT_GT(world_.player.held(Kind::Soldier, 101), before - 900);
}

TEST_F(RoadTest, findsAResourcePointAgainOnceNobodyGathersThere) {
  auto found = [this] {
    const Json& home = world_.player.info;
    const Json request{{"x", home["worldTileX"]}, {"y", home["worldTileY"]}, {"opt", 0}};
    std::set<WorldTile> points;
    const Json all = world_.handle(80015, request).front().second["checkInfos"];
    for (const Json& one : all)
      if (one["type"] == 1) points.insert({one["x"], one["y"]});
    return points;
  };
  const auto points = found();
  const auto weakest =
      std::ranges::find(points, 1, [](WorldTile at) { return WorldLayout::getTileByPos(at.x, at.y).level; });
  ASSERT_NE(weakest, points.end());
  const WorldTile at = *weakest;
  ASSERT_EQ(attack(at, 10), 0);
  passTime(said_[80104]["taskTeamInfo"]["totalTime"]);
  ASSERT_EQ(said_[80104]["taskTeamInfo"]["type"], int(March::GATHER));
  EXPECT_FALSE(found().contains(at));
  ASSERT_EQ(ask(80004, {{"id", said_[80104]["taskTeamInfo"]["id"]}}), 0);
  EXPECT_TRUE(found().contains(at));
}

class VeteransRoadTest : public RoadTest {
 protected:
  VeteransRoadTest() : RoadTest("veteran") {}
};

TEST_F(VeteransRoadTest, isLeftAloneForAWhileAfterAnAttack) {
  passTime(60);
  Json attack = logIn()["infos"][0];
  EXPECT_EQ(attack["time"], 60);
  passTime(60);
  EXPECT_EQ(said_[80107]["key"], attack["key"]);
  EXPECT_EQ(said_[160007]["mails"][0]["mailType"], 2);
  passTime(3 * 3600);
  EXPECT_TRUE(logIn()["infos"].empty());
  for (int hours = 0; hours < 8 && !said_.contains(80108); ++hours) passTime(3600);
  const Cast::Person* next = world_.cast.find(said_[80108]["infos"][0]["name"]);
  EXPECT_NE(next->name, attack["name"]);
  EXPECT_LT(next->capacity, world_.player.attr(Power::POWER_highestCapacity));
  auto attacks = [this] {
    return std::ranges::count_if(logIn()["mails"], [](const Json& mail) { return mail.value("mailType", 0) == 2; });
  };
  auto before = attacks();
  passTime(43200);  // half a day unseen brings one more attack
  EXPECT_EQ(attacks(), before + 1);
}

// The guest weakens the enemy for the player's own team.
TEST_F(VeteransRoadTest, isDefendedByTheChosenGuestFirst) {
  ASSERT_EQ(ask(80014, {{"id", "3"}}), 0);
  passTime(120);
  Json mails = logIn()["mails"];
  auto fightOf = [this](const Json& mail) -> Json {
    return world_.handle(160001, {{"id", mail["id"]}}).front().second["info"]["infos"]["lostSerPanel"];
  };
  Json first = fightOf(mails[mails.size() - 2]);
  Json second = fightOf(mails.back());
  EXPECT_EQ(first["defentItem"]["name"], "关羽");
  EXPECT_EQ(second["defentItem"]["name"], "赵云");
  EXPECT_LT(second["attackItem"]["teamCapacity"], first["attackItem"]["teamCapacity"]);
  EXPECT_EQ(said_[80103]["id"], 3);  // the guest has lost all his men, and is gone
}

TEST_F(VeteransRoadTest, losesWhatTheWarehouseDoesNotProtect) {
  int64_t safe = world_.player.attr(Power::POWER_warehouse_Yield);
  world_.player.add(Power::POWER_iron, safe + 100'000 - world_.player.attr(Power::POWER_iron));
  int64_t silver = world_.player.attr(Power::POWER_tael);
  int64_t prosperity = world_.player.attr(Power::POWER_boom);
  keepTeam(world_.player, SavedTeam::DEFENCE, Json::array());  // no team defends the city
  passTime(120);
  EXPECT_EQ(world_.player.attr(Power::POWER_iron), safe);
  EXPECT_GE(world_.player.attr(Power::POWER_tael), silver);
  EXPECT_LT(world_.player.attr(Power::POWER_boom), prosperity);
}

TEST_F(VeteransRoadTest, needsSomeStrengthAgainstATown) {
  constexpr int tooWeak = -7;
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, 2);
  ASSERT_EQ(ask(470100, {{"townId", town.num("ID")}}), 0);
  WorldTile at{town.num("dataX"), town.num("dataY")};
  for (auto [kind, place] : {std::pair{Kind::Hero, "heroPosition"}, {Kind::HeroTreasure, "postId"}}) {
    for (const auto& [id, one] : std::map(world_.player.holdings.all(kind)))
      (*world_.player.holdings.change(kind, id))[place] = 0;  // one of them is strong enough alone
  }
  EXPECT_EQ(attack(at, 10), tooWeak);
  EXPECT_EQ(attack(at, 5000), 0);
}

// The player pays for the wounded what he was asked, and can pay for the elite of a lost battle.
TEST_F(VeteransRoadTest, hearsOfTheWoundedAtOnceAndWhatTheyCost) {
  passTime(120);
  Json wounded = said_[40001]["soldiers"];
  ASSERT_GT(wounded.size(), 2u);
  EXPECT_EQ(logIn()["soldiers"], wounded);
  int64_t gold = world_.player.attr(Power::POWER_gold);
  int64_t silver = world_.player.attr(Power::POWER_tael);
  int64_t asked = 0;
  ASSERT_EQ(ask(40002, {{"typeid", wounded[0]["typeid"]}, {"type", 1}}), 0);
  EXPECT_EQ(world_.player.attr(Power::POWER_gold), gold - wounded[0]["repairMoney"].get<int64_t>());
  for (size_t i = 1; i < wounded.size(); ++i) asked += wounded[i]["repairCrys"].get<int64_t>();
  ASSERT_EQ(ask(40002, {{"typeid", 0}, {"type", 2}}), 0);
  EXPECT_EQ(world_.player.attr(Power::POWER_tael), silver - asked);
  EXPECT_TRUE(logIn()["soldiers"].empty());
}

TEST_F(VeteransRoadTest, isSafeUnderATruceUntilHeAttacksHimself) {
  constexpr int truce = Power::POWER_notFightState;
  world_.player.boost({.item = 3121, .attribute = truce, .value = 1}, 4 * 3600);
  passTime(120);
  EXPECT_TRUE(said_.contains(80107));
  EXPECT_FALSE(said_.contains(160007));
  EXPECT_EQ(attack(mine(), 10), 0);  // mere guards are nobody's
  EXPECT_GT(world_.player.attr(truce), 0);
  EXPECT_EQ(attack(world_.cast.find("黄巾游勇")->city, 10), 0);
  EXPECT_EQ(world_.player.attr(truce), 0);
  for (const Json& boost : said_[90003]["itemBuffInfo"]) EXPECT_NE(boost["powerId"], truce);
}

class NewcomersRoadTest : public RoadTest {
 protected:
  NewcomersRoadTest() : RoadTest("beginner") {}
};

// A day and two hours he is left alone, as long as he attacks nobody himself.
TEST_F(NewcomersRoadTest, isAttackedOnceHisProtectionIsOver) {
  constexpr int hour = 3600, isProtected = 26;
  world_.player.add(Power::POWER_highestCapacity, 100'000);
  for (int hours = 0; hours < isProtected; ++hours) passTime(hour);
  EXPECT_FALSE(said_.contains(80108));
  for (int hours = 0; hours < 4 && !said_.contains(160007); ++hours) passTime(hour);
  EXPECT_EQ(said_[160007]["mails"][0]["title"], "城中无人驻守");  // in time to set a team for the defence
  EXPECT_FALSE(said_.contains(80108));
  for (int hours = 0; hours < 6 && said_[160007]["mails"][0]["mailType"] != 2; ++hours) passTime(hour);
  EXPECT_TRUE(said_.contains(80108));
  Json report = world_.handle(160001, {{"id", said_[160007]["mails"][0]["id"]}}).front().second["info"]["infos"];
  EXPECT_FALSE(report.contains("haveBattle"));
  EXPECT_GT(report["lostSerPanel"]["attackItem"]["teamCapacity"], 0);
  EXPECT_EQ(report["lostSerPanel"]["defentItem"]["teamCapacity"], 0);
}

}  // namespace
