// The stand-in server's armies on the road: what they meet, and who comes to the player's city.
#include <gmock/gmock.h>

#include "framework/config_data_manager.h"
#include "game/proxy/army/march_proxy.h"
#include "game/world_layout.h"
#include "platform/core/clock.h"
#include "platform/core/per_run.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

class RoadTest : public testing::Test {
 protected:
  explicit RoadTest(const std::string& player = "player") : world(player) {
    world.player.add({Kind::Soldier, 101, 5000});
    world.player.add(Power::POWER_crusadeEnergy, 20);
  }
  ~RoadTest() override { endRun(); }

  int ask(int command, const Json& request) {
    auto said = world.handle(command, request);
    int rs = said.front().second["rs"];
    said.pop_front();
    keep(said);
    return rs;
  }
  int attack(WorldTile place, int num = 1000) {
    return ask(80001, {{"team", {{{"post", 1}, {"typeid", 101}, {"num", num}}}}, {"x", place.x}, {"y", place.y}});
  }
  void pass(int64_t seconds) {
    Clock::step(double(seconds));
    keep(world.poll());
  }
  void keep(const std::deque<std::pair<int, Json>>& messages) {
    for (const auto& [command, message] : messages) said[command] = message;
  }
  Json login() { return world.handle(20000, Json::object()).front().second; }

  WorldTile mine() {  // a weak one near home
    WorldTile home{world.player.info["worldTileX"], world.player.info["worldTileY"]};
    for (int x = home.x - 15; x < home.x + 15; ++x)
      for (int y = home.y - 15; y < home.y + 15; ++y)
        if (WorldLayout::getTileByPos(x, y).level == 1 && !WorldLayout::isLockPos(x, y) && !world.cast.at({x, y}))
          return {x, y};
    return {};
  }

  const struct Time {
    Time() { Clock::stepByHand(1'700'000'000); }
  } time;
  World world;
  std::map<int, Json> said;  // the last of each command
};

TEST_F(RoadTest, fightsGathersAndComesHomeWithItsReport) {
  int64_t before = world.player.held(Kind::Soldier, 101);
  ASSERT_EQ(attack(mine()), 0);
  EXPECT_EQ(world.player.held(Kind::Soldier, 101), before - 1000);
  pass(said[80104]["taskTeamInfo"]["totalTime"]);
  Json report = said[160007]["mails"][0];
  EXPECT_EQ(report["typeState"], 0);
  EXPECT_EQ(login()["mails"].back(), report);
  Json infos = world.handle(160001, {{"id", report["id"]}}).front().second["info"]["infos"];
  EXPECT_EQ(infos["lostSerPanel"]["attackItem"]["lostInfo"][0]["allNum"], 1000);
  EXPECT_EQ(ask(160005, {{"battleId", infos["battleId"]}}), 0);
  EXPECT_EQ(said[50000]["battle"]["id"], infos["battleId"]);

  Json team = said[80104]["taskTeamInfo"];
  ASSERT_EQ(team["type"], int(March::GATHER));
  int resource = 200 + WorldLayout::getTileByPos(mine().x, mine().y).restype;
  int64_t held = world.player.attr(resource);
  pass(team["load"].get<int64_t>() + 7200);
  EXPECT_EQ(said[80103]["id"], team["id"]);
  EXPECT_GE(world.player.attr(resource), held + team["load"].get<int64_t>());
  int64_t home = world.player.held(Kind::Soldier, 101);
  EXPECT_EQ(home + world.player.wounded[101], before);
}

TEST_F(RoadTest, countsWhoeverBringsSomethingHome) {
  for (int seconds : {0, 60}) {
    ASSERT_EQ(attack(mine()), 0);
    pass(said[80104]["taskTeamInfo"]["totalTime"]);
    pass(seconds);
    Json home = said[80104]["taskTeamInfo"]["id"];
    ASSERT_EQ(ask(80004, {{"id", home.is_string() ? home : Json(home.dump())}}), 0);
    EXPECT_EQ((world.player.deeds[{Player::GATHER, 0}]), seconds > 0);
  }
}

TEST_F(RoadTest, robsAWeakPlayerAndLosesToAStrongOne) {
  struct Case {
    const char* who;
    bool isWon;
  };
  for (auto [name, isWon] : {Case{"黄巾游勇", true}, Case{"关羽", false}}) {
    SCOPED_TRACE(name);
    world.player.add(Power::POWER_iron, 1'000'000'000);  // a full store: the city itself adds nothing
    int64_t iron = world.player.attr(Power::POWER_iron);
    ASSERT_EQ(attack(world.cast.find(name)->city, 2000), 0);
    EXPECT_EQ(said[80104]["taskTeamInfo"]["name"], name);
    pass(7200);
    EXPECT_EQ(said[160007]["mails"][0]["name"], name);
    EXPECT_EQ(said[160007]["mails"][0]["typeState"], isWon ? 0 : 1);
    EXPECT_EQ(world.player.attr(Power::POWER_iron) >= iron + 1000, isWon);
    EXPECT_TRUE(login()["list"].empty());
  }
  EXPECT_EQ(said[80018]["times"], 2);  // his own protection is over
  EXPECT_GT(world.player.wounded[101], 0);
}

TEST_F(RoadTest, refusesWhatCantBe) {
  WorldTile home{world.player.info["worldTileX"], world.player.info["worldTileY"]};
  EXPECT_EQ(attack(home), -4);
  EXPECT_EQ(attack(mine(), 0), -1);
  int half = int(world.player.held(Kind::Soldier, 101) / 2);
  Json team{{{"post", 1}, {"typeid", 101}, {"num", half + 1}}, {{"post", 2}, {"typeid", 101}, {"num", half + 1}}};
  EXPECT_EQ(ask(80001, {{"team", team}, {"x", mine().x}, {"y", mine().y}}), -1);
  int vipLevel = int(world.player.attr(Power::POWER_vipLevel));
  int limit = ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", vipLevel}}).num("troopCount");
  for (int i = 0; i < limit; ++i) ASSERT_EQ(attack(mine(), 10), 0);
  EXPECT_EQ(attack(mine(), 10), -3);
}

// Whoever is out then finds the way to the new place, and is there when he would have been at the old one.
TEST_F(RoadTest, comesHomeToACityThatHasMoved) {
  int64_t before = world.player.held(Kind::Soldier, 101);
  ASSERT_EQ(attack(world.cast.find("黄巾游勇")->city), 0);
  pass(said[80104]["taskTeamInfo"]["totalTime"]);
  ASSERT_EQ(said[80104]["taskTeamInfo"]["type"], int(March::RETURN));
  int64_t left = said[80104]["taskTeamInfo"]["totalTime"];
  pass(10);
  world.player.add({Kind::Item, 3311, 1});
  WorldTile to{200, 60};
  while (!WorldLayout::isFree(to.x, to.y)) ++to.x;
  said.clear();
  ASSERT_EQ(ask(80005, {{"x", to.x}, {"y", to.y}}), 0);
  const Json& team = said[80104]["taskTeamInfo"];
  EXPECT_EQ((WorldTile{team["x"], team["y"]}), to);
  EXPECT_EQ(team["totalTime"].get<int64_t>() - team["alreadyTime"].get<int64_t>(), left - 10);
  EXPECT_LT(world.player.held(Kind::Soldier, 101), before - 900);
  pass(left - 10);
  EXPECT_GT(world.player.held(Kind::Soldier, 101), before - 900);
}

class VeteransRoadTest : public RoadTest {
 protected:
  VeteransRoadTest() : RoadTest("veteran") {}
};

TEST_F(VeteransRoadTest, isAttackedAgainAndAgain) {
  pass(60);
  Json attack = login()["infos"][0];
  EXPECT_EQ(attack["time"], 60);
  pass(60);
  EXPECT_EQ(said[80107]["key"], attack["key"]);
  EXPECT_EQ(said[160007]["mails"][0]["mailType"], 2);
  EXPECT_TRUE(login()["infos"].empty());
  pass(1200);
  EXPECT_EQ(said[80108]["infos"][0]["name"], attack["name"]);
  auto attacks = [this] {
    return std::ranges::count_if(login()["mails"], [](const Json& mail) { return mail.value("mailType", 0) == 2; });
  };
  auto before = attacks();
  pass(86400);  // a day unseen brings one more
  EXPECT_EQ(attacks(), before + 1);
}

TEST_F(VeteransRoadTest, isDefendedByTheChosenGuest) {
  int64_t before = world.player.held(Kind::Soldier, 105);
  ASSERT_EQ(ask(80014, {{"id", "3"}}), 0);
  pass(120);
  EXPECT_EQ(world.player.held(Kind::Soldier, 105), before);
  EXPECT_EQ(said[80104]["taskTeamInfo"]["name"], "关羽");
  EXPECT_LT(said[80104]["taskTeamInfo"]["soldierNum"], 2400);
}

}  // namespace
