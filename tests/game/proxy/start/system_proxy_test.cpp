#include "game/proxy/start/system_proxy.h"

#include "game/link_test.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Every struct that the models tie to a command has the names and kinds that the server's schemas have.
TEST(Schemas, fitTheStructsOfAllProxies) {
  resetServices();
  GameProxys::create();
  EXPECT_GT(Schemas::uses().size(), 10u);
  Schemas::checkUses();
  EXPECT_THAT(takeFaults(), IsEmpty());
  resetServices();
}

class SystemProxyTest : public LinkTest {
 protected:
  // Logs in at a gate that puts the player at this place of its queue.
  void enterQueueAt(int place) {
    connect();
    server_.answer(NetChannel::LOG_IN_AT_GATE, Json{{"rs", -2}, {"queueNum", place}}.dump());
    system_.sendGateLogin(GateLogin::FIRST);
    passTime(0.1);
  }
  // A heartbeat that is sent from the queue is answered with the player's place in it.
  void answerHeartbeatsWithPlace(int place) {
    server_.answer(NetChannel::HEARTBEAT, Json{{"serverTime", place}}.dump());
  }
  std::string queueBox() const { return ui_->boxes.empty() ? "" : ui_->boxes.back().content; }  // empty: it is closed

  SystemProxy& system_ = proxy<SystemProxy>();
};

TEST_F(SystemProxyTest, waitsInTheQueueAndAsksAgain) {
  enterQueueAt(7);
  EXPECT_TRUE(GameConfig::run().isInGateQueue);
  EXPECT_THAT(queueBox(), HasSubstr("第7位"));
  EXPECT_THAT(ui_->messages, IsEmpty()) << "to be queued is no error";

  passTime(5);
  EXPECT_THAT(queueBox(), HasSubstr("第6位"));

  server_.forgetSent();
  server_.answerByRules(NetChannel::LOG_IN_AT_GATE);  // the gate lets everybody in now
  passTime(29);
  EXPECT_THAT(takeSentCommands(), ElementsAre(NetChannel::HEARTBEAT, NetChannel::HEARTBEAT));
  passTime(2);
  EXPECT_THAT(takeSentCommands(), ElementsAre(NetChannel::LOG_IN_AT_GATE));
  EXPECT_FALSE(GameConfig::run().isInGateQueue);
  EXPECT_EQ(queueBox(), "");
}

TEST_F(SystemProxyTest, thePlayerOnlyMovesUpInTheQueue) {
  enterQueueAt(100);
  answerHeartbeatsWithPlace(150);
  passTime(17);
  EXPECT_THAT(queueBox(), HasSubstr("第97位"));

  answerHeartbeatsWithPlace(2);
  passTime(16);
  EXPECT_THAT(queueBox(), HasSubstr("第2位"));
}

TEST_F(SystemProxyTest, asksAGateThatNamesNoPlaceEveryFiveSeconds) {
  enterQueueAt(0);
  passTime(5.5);
  server_.answer(NetChannel::LOG_IN_AT_GATE, R"({"rs": -3})");
  passTime(5.5);
  EXPECT_THAT(takeSentCommands(),
              ElementsAre(NetChannel::LOG_IN_AT_GATE, NetChannel::LOG_IN_AT_GATE, NetChannel::LOG_IN_AT_GATE));
}

TEST_F(SystemProxyTest, noticesThatALinkHasDiedInTheQueue) {
  server_.ignore(NetChannel::HEARTBEAT);
  enterQueueAt(100);
  ui_->state = GameStates::Login;
  passTime(100);
  EXPECT_NE(queueBox(), "") << "some gates never answer";

  answerHeartbeatsWithPlace(100);
  passTime(16);
  server_.beSilent(1000);
  passTime(46);
  EXPECT_NE(queueBox(), "") << "the link may come back, as after a tunnel";

  passTime(20);
  EXPECT_EQ(queueBox(), "");
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(SystemProxyTest, leavesTheQueueByButtonOrWithTheLink) {
  enterQueueAt(7);
  ui_->state = GameStates::Login;
  ui_->boxes.back().onButton();
  passTime(0.1);
  EXPECT_TRUE(server_.wasSent(NetChannel::LEAVE_GATE_QUEUE, "{}"));

  enterQueueAt(7);
  server_.drop();
  passTime(1.1);
  EXPECT_EQ(queueBox(), "");
  EXPECT_EQ(ui_->messages.back(), "网络已断开，请重新登录");
}

// The snapshot tells what has happened meanwhile, so the server says nothing of it before.
TEST_F(SystemProxyTest, hearsNoNewsAheadOfItsLogin) {
  std::vector<int> heard;
  server_.meddle([&heard](int command, Json&) {
    heard.push_back(command);
    return StandInServer::passOn;
  });
  auto logIn = [this, &heard] {
    heard.clear();
    takeSentCommands();
    connect();
    system_.sendGateLogin(GateLogin::RECONNECT);
    passTime(1);
    const std::vector<int> asked = takeSentCommands();
    for (int command : heard) EXPECT_THAT(asked, testing::Contains(command));

    heard.clear();
    NetChannel::send<LOGIN_SNAPSHOT>();
    passTime(1);
    ASSERT_FALSE(heard.empty());
    EXPECT_EQ(heard.front(), LOGIN_SNAPSHOT);
  };

  logIn();
  NetChannel::onHandCloseNet();
  passTime(200);
  logIn();
}

TEST_F(SystemProxyTest, recordsAreKeptOnTheServer) {
  connect();
  system_.updateProtoGeneratedMessage(ClientCacheType::WORLD_ENTER, EnterWorld{1});
  passTime(0.1);
  const std::string stored = server_.sent().back();
  EXPECT_THAT(stored, HasSubstr(R"("msgType":2)"));

  system_.forgetAll();
  EXPECT_EQ(system_.getCacheProtoMsgByType<EnterWorld>(ClientCacheType::WORLD_ENTER).enter, 0);

  // "CAE=" are the two bytes of {enter 1}, "/w==" is damaged.
  server_.answer(LOGIN_SNAPSHOT, R"({"cacheInfos": [{"msgType": 2, "msg": "CAE="}, {"msgType": 1, "msg": "/w=="}]})");
  NetChannel::send<LOGIN_SNAPSHOT>();
  passTime(0.1);
  EXPECT_EQ(system_.getCacheProtoMsgByType<EnterWorld>(ClientCacheType::WORLD_ENTER).enter, 1);
  EXPECT_FALSE(system_.getCacheInfoByType(ClientCacheType::WORLD_COLLECTION));
}

TEST_F(SystemProxyTest, storedBookmarksAreConfirmedUnlessToldOtherwise) {
  constexpr auto bookmarks = R"({"msgType": 1})", visitToTheWorld = R"({"msgType": 2})";
  connect();
  system_.setIsShowCollectSysMsg(false);  // for the next time only
  for (int i = 0; i < 2; ++i) server_.push(SystemProxy::STORE_RECORD, bookmarks);
  server_.push(SystemProxy::STORE_RECORD, visitToTheWorld);
  passTime(0.1);
  EXPECT_THAT(ui_->messages, ElementsAre("收藏成功"));
}

}  // namespace
