#include "framework/app_event.h"
#include "game/link_test.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/promotion_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/start/system_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct WatchRequest {
  int type = 0, scene = 0;
  FIELDS(type, scene)
};

class NetChannelTest : public LinkTest {};

TEST_F(NetChannelTest, sendsThreeFramesAheadAndTheRestAfterAnAnswer) {
  connect();
  server_.beSilent(10);
  for (int scene = 1; scene <= 6; ++scene) NetChannel::send<SystemProxy::WATCH_SCENE>(WatchRequest{0, scene});
  passTime(1);
  EXPECT_THAT(takeSentCommands(),
              ElementsAre(SystemProxy::WATCH_SCENE, SystemProxy::WATCH_SCENE, SystemProxy::WATCH_SCENE));

  server_.beSilent(0);
  server_.push(RoleProxy::LEGION_NAME_CHANGED, R"({"name": "蜀"})");
  passTime(0.2);
  EXPECT_EQ(takeSentCommands().size(), 3u);
  EXPECT_EQ(GameConfig::run().curSendNetNum, 6);
}

TEST_F(NetChannelTest, handsFiveMessagesOutAFrame) {
  connect();
  std::string names;
  struct Screen : Owner {
    std::string& names;
    void onRoleCreated(const NameAnswer& answer) { names += answer.name; }
  } screen{{}, names};
  NetChannel::listen<RoleProxy::CREATE_ROLE>(&screen, &Screen::onRoleCreated);

  for (int i = 0; i < 7; ++i)
    server_.push(RoleProxy::CREATE_ROLE, R"({"rs": 0, "name": ")" + std::to_string(i) + "\"}");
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
  EXPECT_TRUE(ui_->isLoading) << "the answer is late";

  passTime(14);
  EXPECT_THAT(takeSentCommands(), ElementsAre(LOGIN_SNAPSHOT, LOGIN_SNAPSHOT, LOGIN_SNAPSHOT));
  EXPECT_TRUE(GameConfig::run().isConnected);

  passTime(4);
  EXPECT_FALSE(GameConfig::run().isConnected);
  EXPECT_EQ(ui_->boxes.size(), 1u) << "the player is offered a new link";
}

TEST_F(NetChannelTest, waitsForALargeAnswerOverASlowLink) {
  connect();
  server_.beSilent(100);  // says nothing but the frame below
  NetChannel::send<LOGIN_SNAPSHOT>();
  passTime(1);

  const std::string unknownField = "\x82\xfa\x01\x90\x4e" + std::string(10'000, 'a');
  const Message snapshot(Schemas::typeName(LOGIN_SNAPSHOT, Way::S2C), unknownField);
  const std::string frame = FrameCodec::toClient({{2, LOGIN_SNAPSHOT, snapshot}});
  constexpr size_t part = 500;
  size_t sent = 0;
  for (; sent + part < frame.size(); sent += part) {
    server_.sendPart(frame.substr(sent, part));
    passTime(2);
  }
  EXPECT_THAT(takeSentCommands(), ElementsAre(LOGIN_SNAPSHOT)) << "not asked again";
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
  EXPECT_EQ(std::ranges::count(takeSentCommands(), LOGIN_SNAPSHOT), 2);  // the models ask again by themselves
}

// The second answer of a slow server would begin a second login.
TEST_F(NetChannelTest, hearsOneAnswerToWhatItHasAskedTwice) {
  connect();
  int logins = 0;
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_LOGINGATE, handler(this, [&] { ++logins; }));
  for (int attempt = 1; attempt <= 2; ++attempt) {
    server_.ignore(NetChannel::LOG_IN_AT_GATE);
    proxy<SystemProxy>().sendGateLogin(GateLogin::FIRST);
    passTime(4.5);
    EXPECT_EQ(std::ranges::count(takeSentCommands(), NetChannel::LOG_IN_AT_GATE), 2);

    for (int answer = 0; answer < 2; ++answer) server_.push(NetChannel::LOG_IN_AT_GATE, R"({"rs": 0})");
    passTime(0.5);
    EXPECT_EQ(logins, attempt);
  }
}

TEST_F(NetChannelTest, leavesAServerThatKeepsTheCityWaiting) {
  connect();
  server_.beSilent(100);
  for (int tap = 0; tap < 6; ++tap) NetChannel::send<SystemProxy::WATCH_SCENE>(WatchRequest{});
  passTime(1);
  EXPECT_TRUE(GameConfig::run().isConnected) << "the player isn't in the city yet";

  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  passTime(0.1);
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(NetChannelTest, staysLongerWithASlowServerWhileNothingIsAskedTwice) {
  connect();
  server_.beSilent(100);
  for (int scene = 1; scene <= 9; ++scene) NetChannel::send<SystemProxy::WATCH_SCENE>(WatchRequest{0, scene});
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  passTime(1);
  EXPECT_TRUE(GameConfig::run().isConnected);

  for (int scene = 10; scene <= 18; ++scene) NetChannel::send<SystemProxy::WATCH_SCENE>(WatchRequest{0, scene});
  passTime(0.1);
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(NetChannelTest, tellsWhatARefusalMeans) {
  connect();
  const struct {
    int command;
    const char* answer;
    std::vector<std::string> messages;
  } cases[] = {{PromotionProxy::RAISE_COMMAND, R"({"rs": 0})", {}},
               {RoleProxy::CREATE_ROLE, R"({"name": "无结果"})", {}},
               {RoleProxy::CREATE_ROLE, R"({"rs": -10})", {}},
               {RoleProxy::CREATE_ROLE, R"({"rs": 3})", {}},
               {RoleProxy::CREATE_ROLE, R"({"rs": -7})", {"操作失败：20008-7"}},
               {TaskProxy::TAKE_REWARD, R"({"rs": -1})", {}},  // the model asks for the list
               {ItemProxy::USE_ITEM_WITH_NAME, R"({"rs": -9})", {"没有这位主公，请检查名字"}},
               {NetChannel::LOG_IN_AT_GATE, R"({"rs": -4})", {"登录校验失败，请检测客户端"}}};
  for (const auto& [command, answer, messages] : cases) {
    server_.push(command, answer);
    passTime(0.1);
    EXPECT_EQ(std::exchange(ui_->messages, {}), messages) << answer;
  }

  NetChannel::errorCodeHandler(PromotionProxy::RAISE_COMMAND, -3);
  EXPECT_THAT(ui_->messages, ElementsAre("统率令不足"));
}

TEST_F(NetChannelTest, goesOnAfterADamagedFrame) {
  connect();
  server_.sendFrame("\x01\x02");
  server_.sendFrame(std::string("\x01\0\x7f\xff\xff\xff", 6));
  server_.push(RoleProxy::CREATE_ROLE, R"({"rs": -7})");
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
  EXPECT_TRUE(server_.wasSent(NetChannel::LOG_IN_AT_GATE, R"({"type": 2, "account": "7_1", "areId": 3})"));
  EXPECT_THAT(std::vector(ui_->messages.begin() + 1, ui_->messages.end()), ElementsAre("网络开始重连"))
      << "nothing is wrong with the login's signature";
}

TEST_F(NetChannelTest, offersNoLinkToOthers) {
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
  GameConfig::run().port = "1";  // nobody listens there
  NetChannel::lanuch();
  passTime(0.2);
  ASSERT_EQ(ui_->messages.size(), 1u);
  EXPECT_TRUE(ui_->messages[0].starts_with("网络数据异常"));
}

}  // namespace
