// The game master's commands: what is typed or stands in a file becomes lines, and these go one after the other.
// "zb add 401 4013 2" gives two pieces of an item: 401 is its kind, as in GamePowerConfig. 407 stands for attributes, of
// which 110 is the player's level.
#include "debug/gm_proxy.h"
#include "framework/app_event.h"
#include "game/link_test.h"
#include "game/proxy/social/chat_proxy.h"
#include "platform/core/files.h"
#include "server/modules/debug/commands.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// ---- what is typed becomes lines

TEST(GmCommands, numbersAreTypedInPairs) {
  const struct {
    const char *typed, *preset;  // each line begins with the preset
    GmLines lines;
  } cases[] = {
      {"", "zb add 401 ", {}},
      {"4013 1 4014 2", "zb add 401 ", {"zb add 401 4013 1", "zb add 401 4014 2"}},
      {"4013", "zb add 401 ", {"zb add 401 4013 0"}},
      {"4013  1 ", "zb add 401 ", {"zb add 401 4013 1"}},
      {"x 1 2", "zb add 401 ", {"zb add 401 x 1 2"}},
      {"zb delItem", "", {"zb delItem"}},
  };
  for (const auto& [typed, preset, lines] : cases) EXPECT_EQ(typedLines(typed, preset), lines) << typed;
}

TEST(GmCommands, levelsStayBetween1And60) {
  const struct {
    int level, by;
    GmLines lines;
  } cases[] = {{60, 1, {}},
               {62, 5, {}},
               {58, 5, {"zb add 407 110 2"}},
               {1, -5, {}},
               {3, -5, {"zb reduce 407 110 2"}},
               {40, -5, {"zb reduce 407 110 5"}}};
  for (const auto& [level, by, lines] : cases) EXPECT_EQ(levelLines(level, by), lines) << level << " by " << by;
}

TEST(GmCommands, aFileIsMadeOnceAndReadWithoutItsComments) {
  const CommandFile file("gm_test.txt", "--x\nzb as 1\ncloseNet\n");
  EXPECT_TRUE(file.create());
  EXPECT_THAT(file.lines(), ElementsAre("zb as 1", "closeNet"));

  Files::writeFile(file.path(), "zb as 2 \r\n\r\n  \r\n-- zb as 3\r\nzb as 4");
  EXPECT_FALSE(file.create());
  EXPECT_THAT(file.lines(), ElementsAre("zb as 2", "zb as 4"));
}

// ---- the client sends the lines

struct GmProxyTest : LinkTest {
  GmProxyTest() {
    connect();
    GameConfig::run().isInitRoleInfo = true;
  }
  // The lines that the client has sent since the last call.
  std::vector<std::string> takeSentLines() {
    const std::string command = std::to_string(ChatProxy::SAY) + " ";
    std::vector<std::string> lines;
    for (const std::string& message : server_.sent())
      if (message.starts_with(command)) lines.push_back(Json::parse(message.substr(command.size()))["context"]);
    server_.forgetSent();
    return lines;
  }

  GmProxy& gm = proxy<GmProxy>();
};

TEST_F(GmProxyTest, aLineWaitsForTheAnswerToTheLast) {
  server_.beLate(1);
  gm.sendGm({"zb as 1", "zb as 2", "zb as 3"});
  passTime(0.5);
  EXPECT_THAT(takeSentLines(), ElementsAre("zb as 1"));

  server_.push(ChatProxy::SAY, R"({"rs": 0, "chats": [{"playerId": "77", "type": 1, "context": "有人吗"}]})");
  passTime(0.7);
  EXPECT_THAT(takeSentLines(), ElementsAre("zb as 2"));
  passTime(0.6);
  EXPECT_THAT(takeSentLines(), IsEmpty()) << "what others say is no answer";

  passTime(3);
  EXPECT_THAT(takeSentLines(), ElementsAre("zb as 3"));
}

TEST_F(GmProxyTest, whatStandsBehindCloseNetWaitsForTheNextLogin) {
  gm.sendGm({"zb as 1", "closeNet", "zb as 2"});
  passTime(0.4);
  EXPECT_TRUE(GameConfig::run().isConnected);
  passTime(0.4);
  EXPECT_FALSE(GameConfig::run().isConnected);
  EXPECT_THAT(takeSentLines(), ElementsAre("zb as 1"));

  connect();
  GameProxys::onReconnect();
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  passTime(0.5);
  EXPECT_THAT(takeSentLines(), ElementsAre("zb as 2"));
}

// ---- the stand-in server obeys them

struct ObeyTest : testing::Test {
  ~ObeyTest() override { resetServices(); }

  using Kind = GamePowerConfig;
  using Power = PlayerPowerDefine;
  int64_t attribute(int id) { return world.player.held(Kind::Resource, id); }
  int64_t itemCount(int type) { return world.player.held(Kind::Item, type); }

  const struct Time {
    Time() {
      setenv("TZ", "CST-8", 1);
      Clock::stepByHand(1'700'000'000);  // 2023-11-15 06:13
    }
  } time;
  World world{"player"};
};

TEST_F(ObeyTest, whatIsOrderedIsGivenAndTaken) {
  constexpr int artManual = 4012;  // a row of ItemConfig
  const int64_t command = attribute(Power::POWER_command);
  const int64_t level = attribute(Power::POWER_level);
  const int64_t manuals = itemCount(artManual);

  EXPECT_TRUE(obey(world, "zb add 407 110 2"));
  EXPECT_EQ(attribute(Power::POWER_level), level + 2);
  EXPECT_GT(attribute(Power::POWER_command), command) << "as if the player had risen by himself";
  EXPECT_TRUE(obey(world, "zb reduce 407 110 2"));
  EXPECT_EQ(attribute(Power::POWER_command), command);

  EXPECT_TRUE(obey(world, "zb add 401 4012 0"));
  EXPECT_EQ(itemCount(artManual), manuals + 1) << "no count was typed";

  EXPECT_TRUE(obey(world, "zb bl 1 1 20"));
  EXPECT_EQ(world.player.highestLevel(BuildingTypeConfig::COMMAND), 20);
  EXPECT_TRUE(obey(world, "zb bl 1 1 3"));
  EXPECT_EQ(world.player.highestLevel(BuildingTypeConfig::COMMAND), 3);

  for (const char* nonsense : {"zb ", "zb fly 1", "zb add", "zb add 401 99", "zb add 408 4012 1", "zb add x",
                               "zb bl 1 1 999", "zb changeTime tomorrow", "zb changeTime 2999-01-01 00:00:00"})
    EXPECT_FALSE(obey(world, nonsense)) << nonsense;
}

TEST_F(ObeyTest, theClockGoesForwardsAndBack) {
  int newDays = 0;
  bool isHourOver = false;
  world.onNewDay.emplace_back([&] { ++newDays; });
  world.after(3600, [&] { isHourOver = true; });

  EXPECT_TRUE(obey(world, "zb changeTime 2023-11-16 01:00:00"));
  EXPECT_EQ(newDays, 1);
  EXPECT_TRUE(isHourOver);

  EXPECT_TRUE(obey(world, "zb changeTime 2023-11-15 12:00:00"));
  EXPECT_EQ(world.now(), 1'700'000'000 + world.clockAhead());
  EXPECT_EQ(world.clockAhead(), 20'800);
  EXPECT_EQ(newDays, 1);
}

}  // namespace
