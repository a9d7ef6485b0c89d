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
  SystemProxy& system_ = proxy<SystemProxy>();
  // Logs in at a gate that puts the player at this place of its queue.
  void queueAt(int place) {
    connect();
    server_.answer(9999, R"({"rs": -2, "queueNum": )" + std::to_string(place) + "}");
    system_.sendGateLogin(GateLogin::FIRST);
    passTime(0.1);
  }
  std::string box() const { return ui_->boxes.empty() ? "" : ui_->boxes.back().content; }
};

TEST_F(SystemProxyTest, waitsInTheQueueAndAsksAgain) {
  queueAt(7);
  EXPECT_TRUE(GameConfig::run().isInGateQueue);
  EXPECT_THAT(box(), HasSubstr("第7位"));
  EXPECT_THAT(ui_->messages, IsEmpty());  // the queue has no error text
  passTime(5);
  EXPECT_THAT(box(), HasSubstr("第6位"));
  server_.forgetSent();
  server_.answerByRules(9999);  // the gate lets everybody in now
  passTime(29);
  EXPECT_THAT(takeSentCommands(), ElementsAre(8888, 8888));  // signs of life
  passTime(2);
  EXPECT_THAT(takeSentCommands(), ElementsAre(9999));
  EXPECT_FALSE(GameConfig::run().isInGateQueue);
  EXPECT_EQ(box(), "");
}

TEST_F(SystemProxyTest, movesUpWhenTheQueueDoes) {
  queueAt(100);
  server_.answer(8888, R"({"serverTime": 150})");
  passTime(17);
  EXPECT_THAT(box(), HasSubstr("第97位"));  // not 150, which would lead backwards
  server_.answer(8888, R"({"serverTime": 2})");
  passTime(16);
  EXPECT_THAT(box(), HasSubstr("第2位"));
}

TEST_F(SystemProxyTest, asksAGateThatNamesNoPlaceEveryFiveSeconds) {
  queueAt(0);
  passTime(5.5);
  server_.answer(9999, R"({"rs": -3})");
  passTime(5.5);
  EXPECT_THAT(takeSentCommands(), ElementsAre(9999, 9999, 9999));
}

TEST_F(SystemProxyTest, noticesThatALinkHasDiedInTheQueue) {
  server_.answer(8888, "null");  // some gates never answer
  queueAt(100);
  ui_->state = GameStates::Login;
  passTime(100);
  EXPECT_NE(box(), "");
  server_.answer(8888, R"({"serverTime": 100})");
  passTime(16);
  server_.beSilent(1000);
  passTime(46);
  EXPECT_NE(box(), "") << "as after a tunnel";
  passTime(20);
  EXPECT_EQ(box(), "");
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(SystemProxyTest, leavesTheQueueByButtonOrWithTheLink) {
  queueAt(7);
  ui_->state = GameStates::Login;
  ui_->boxes.back().onButton();
  passTime(0.1);
  EXPECT_TRUE(server_.wasSent(9988, "{}"));
  queueAt(7);
  server_.drop();
  passTime(1.1);
  EXPECT_EQ(box(), "");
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
    EXPECT_EQ(heard.front(), 20000);
  };
  logIn();
  NetChannel::onHandCloseNet();
  passTime(200);
  logIn();
}

TEST_F(SystemProxyTest, keepsNotesOnTheServer) {
  connect();
  system_.updateProtoGeneratedMessage(ClientCacheType::WORLD_ENTER, EnterWorld{1});
  passTime(0.1);
  std::string stored = server_.sent().back();
  EXPECT_THAT(stored, HasSubstr(R"("msgType":2)"));
  system_.forgetAll();
  EXPECT_EQ(system_.getCacheProtoMsgByType<EnterWorld>(ClientCacheType::WORLD_ENTER).enter, 0);
  // "CAE=" are the two bytes of {enter 1}
  server_.answer(LOGIN_SNAPSHOT, R"({"cacheInfos": [{"msgType": 2, "msg": "CAE="}, {"msgType": 1, "msg": "/w=="}]})");
  NetChannel::send<LOGIN_SNAPSHOT>();
  passTime(0.1);
  EXPECT_EQ(system_.getCacheProtoMsgByType<EnterWorld>(ClientCacheType::WORLD_ENTER).enter, 1);
  EXPECT_FALSE(system_.getCacheInfoByType(ClientCacheType::WORLD_COLLECTION));  // damaged
}

TEST_F(SystemProxyTest, confirmsBookmarksUnlessItIsToldNotTo) {
  connect();
  system_.setIsShowCollectSysMsg(false);
  for (int i = 0; i < 2; ++i) server_.push(30101, R"({"msgType": 1})");
  server_.push(30101, R"({"msgType": 2})");
  passTime(0.1);
  EXPECT_THAT(ui_->messages, ElementsAre("收藏成功"));
}

}  // namespace
