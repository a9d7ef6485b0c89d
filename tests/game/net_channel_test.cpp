#include "framework/app_event.h"
#include "game/link_test.h"
#include "game/proxy/start/system_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class NetChannelTest : public LinkTest {};

struct Scene {
  int type = 0, scene = 0;
  FIELDS(type, scene)
};
struct Renamed {
  int rs = 0;
  std::string name;
  FIELDS(rs, name)
};

TEST_F(NetChannelTest, sendsThreeFramesAheadAndGathersTheRest) {
  connect();
  server_.beSilent(10);
  for (int i = 1; i <= 6; ++i) NetChannel::send<30105>(Scene{0, i});
  passTime(1);
  EXPECT_THAT(takeSentCommands(), ElementsAre(30105, 30105, 30105));
  server_.beSilent(0);
  server_.push(20201, R"({"name": "蜀"})");
  passTime(0.2);
  EXPECT_EQ(takeSentCommands().size(), 3u);
  EXPECT_EQ(GameConfig::run().curSendNetNum, 6);
}

TEST_F(NetChannelTest, handsFiveMessagesOutAFrame) {
  connect();
  std::string names;
  struct Screen : Owner {
    std::string& names;
    void onName(const Renamed& r) { names += r.name; }
  } screen{{}, names};
  NetChannel::listen<20008>(&screen, &Screen::onName);
  for (int i = 0; i < 7; ++i) server_.push(20008, R"({"rs": 0, "name": ")" + std::to_string(i) + "\"}");
  server_.poll();
  while (names.empty()) Scheduler::callDue(0.02);
  EXPECT_EQ(names, "01234");
  Scheduler::callDue(0.02);
  EXPECT_EQ(names, "0123456");
}

TEST_F(NetChannelTest, asksAgainAndGivesUp) {
  connect();
  server_.beSilent(100);
  NetChannel::send<LOGIN_SNAPSHOT>();
  passTime(0.3);
  EXPECT_FALSE(ui_->isLoading);
  passTime(0.3);
  EXPECT_TRUE(ui_->isLoading);  // the answer is late
  passTime(14);
  EXPECT_THAT(takeSentCommands(), ElementsAre(20000, 20000, 20000));
  EXPECT_TRUE(GameConfig::run().isConnected);
  passTime(4);
  EXPECT_FALSE(GameConfig::run().isConnected);
  EXPECT_EQ(ui_->boxes.size(), 1u);  // shall it connect again?
}

TEST_F(NetChannelTest, waitsForALargeAnswerOverASlowLink) {
  connect();
  server_.beSilent(100);  // says nothing but the frame below
  NetChannel::send<LOGIN_SNAPSHOT>();
  passTime(1);
  const std::string unknownField = "\x82\xfa\x01\x90\x4e" + std::string(10'000, 'a');
  const std::string frame = FrameCodec::toClient({{2, 20000, Message("M2.M20000.S2C", unknownField)}});
  constexpr size_t part = 500;
  size_t sent = 0;
  for (; sent + part < frame.size(); sent += part) {
    server_.sendPart(frame.substr(sent, part));
    passTime(2);
  }
  EXPECT_THAT(takeSentCommands(), ElementsAre(20000));
  EXPECT_TRUE(ui_->isLoading);
  server_.beSilent(0);
  server_.sendFrame(frame.substr(sent));
  passTime(1);
  EXPECT_FALSE(ui_->isLoading);
}

TEST_F(NetChannelTest, endsTheWaitWithTheAnswer) {
  connect();
  server_.beSilent(1);
  NetChannel::send<LOGIN_SNAPSHOT>();
  passTime(1);
  EXPECT_TRUE(ui_->isLoading);
  passTime(4);  // the request is sent again, and answered
  EXPECT_FALSE(ui_->isLoading);
  passTime(20);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 20000), 2);  // the models ask again by themselves
}

// Else the second answer of a slow server begins a second login.
TEST_F(NetChannelTest, hearsOneAnswerToWhatItHasAskedTwice) {
  connect();
  int logins = 0;
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_LOGINGATE, handler(this, [&] { ++logins; }));
  for (int link = 1; link <= 2; ++link) {
    server_.answer(9999, "null");
    proxy<SystemProxy>().sendGateLogin(GateLogin::FIRST);
    passTime(4.5);
    EXPECT_EQ(std::ranges::count(takeSentCommands(), 9999), 2);
    for (int answer = 0; answer < 2; ++answer) server_.push(9999, R"({"rs": 0})");
    passTime(0.5);
    EXPECT_EQ(logins, link);
  }
}

TEST_F(NetChannelTest, leavesAServerThatKeepsTheCityWaiting) {
  connect();
  server_.beSilent(100);
  auto tapSixTimes = [] {
    for (int i = 0; i < 6; ++i) NetChannel::send<30105>(Scene{});
  };
  tapSixTimes();
  passTime(1);
  EXPECT_TRUE(GameConfig::run().isConnected);  // the player isn't in the city yet
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  passTime(0.1);
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(NetChannelTest, staysWithASlowServerForWhatIsAskedOnce) {
  connect();
  server_.beSilent(100);
  for (int i = 1; i <= 9; ++i) NetChannel::send<30105>(Scene{0, i});
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  passTime(1);
  EXPECT_TRUE(GameConfig::run().isConnected);
  for (int i = 10; i <= 18; ++i) NetChannel::send<30105>(Scene{0, i});
  passTime(0.1);
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(NetChannelTest, tellsWhatARefusalMeans) {
  connect();
  struct Case {
    int command;
    const char* answer;
    std::vector<std::string> said;
  };
  for (const Case& c : std::initializer_list<Case>{{20004, R"({"rs": 0})", {}},
                                                   {20008, R"({"name": "无结果"})", {}},
                                                   {20008, R"({"rs": -10})", {}},
                                                   {20008, R"({"rs": 3})", {}},
                                                   {20008, R"({"rs": -7})", {"操作失败：20008-7"}},
                                                   {190001, R"({"rs": -1})", {}},  // the model asks for the list
                                                   {90004, R"({"rs": -9})", {"没有这位主公，请检查名字"}},
                                                   {9999, R"({"rs": -4})", {"登录校验失败，请检测客户端"}}}) {
    if (c.command != 20004) server_.push(c.command, c.answer);
    passTime(0.1);
    EXPECT_EQ(std::exchange(ui_->messages, {}), c.said) << c.answer;
  }
  NetChannel::errorCodeHandler(20004, -3);
  EXPECT_THAT(ui_->messages, ElementsAre("统率令不足"));
}

TEST_F(NetChannelTest, goesOnAfterADamagedFrame) {
  connect();
  server_.sendFrame("\x01\x02");
  server_.sendFrame(std::string("\x01\0\x7f\xff\xff\xff", 6));
  server_.push(20008, R"({"rs": -7})");
  passTime(0.1);
  EXPECT_EQ(ui_->messages.size(), 1u);
  EXPECT_TRUE(GameConfig::run().isConnected);
}

// ---- drops and reconnects

TEST_F(NetChannelTest, offersAPlayerInTheGameToConnectAgain) {
  connect();
  server_.drop();
  passTime(0.1);
  EXPECT_THAT(ui_->messages, ElementsAre("网络连接关闭"));
  ASSERT_EQ(ui_->boxes.size(), 1u);
  ui_->boxes[0].onOk();
  EXPECT_TRUE(ui_->isLoading);
  passTime(0.5);
  EXPECT_TRUE(GameConfig::run().isConnected);
  EXPECT_TRUE(server_.wasSent(9999, R"({"type": 2, "account": "7_1", "areId": 3})"));
  EXPECT_THAT(std::vector(ui_->messages.begin() + 1, ui_->messages.end()),
              ElementsAre("网络开始重连"));  // the signature of the login was right
}

TEST_F(NetChannelTest, offersNothingToOthers) {
  RunState& run = GameConfig::run();
  connect();
  ui_->state = GameStates::Login;
  server_.drop();
  passTime(0.1);
  connect();
  ui_->state = GameStates::Scene;
  NetChannel::onHandCloseNet();  // the player logs out
  passTime(0.1);
  connect();
  run.isOtherLogin = true;
  server_.drop();
  passTime(0.1);
  EXPECT_THAT(ui_->boxes, IsEmpty());
  EXPECT_FALSE(run.isConnected);
}

TEST_F(NetChannelTest, saysThatTheQueueWasLeft) {
  connect();
  GameConfig::run().isInGateQueue = true;
  server_.drop();
  passTime(0.1);
  EXPECT_THAT(ui_->messages, ElementsAre("退出排队"));
  connect();
  GameConfig::run().isServerFull = true;
  server_.drop();
  passTime(0.1);
  EXPECT_EQ(ui_->messages.size(), 1u);
}

TEST_F(NetChannelTest, reportsAServerThatIsNotThere) {
  GameConfig::run().port = "1";
  NetChannel::lanuch();
  passTime(0.2);
  ASSERT_EQ(ui_->messages.size(), 1u);
  EXPECT_TRUE(ui_->messages[0].starts_with("网络数据异常"));
}

}  // namespace
