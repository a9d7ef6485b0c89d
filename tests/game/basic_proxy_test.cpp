#include "game/proxy/basic_proxy.h"

#include "game/link_test.h"

namespace {

using testing::ElementsAre;

struct Place {
  int buildingType = 0, index = 0;
  FIELDS(buildingType, index)
};
struct Field {
  int index = 0;
  FIELDS(index)
};
struct Building {
  int buildingType = 0, index = 0, levelTime = 0;
  FIELDS(buildingType, index, levelTime)
};
struct City {
  std::vector<Building> buildingInfos;
  FIELDS(buildingInfos)
};
struct Places {
  std::vector<Place> buildingShortInfos;
  FIELDS(buildingShortInfos)
};

// A model like the real ones, for upgrades alone.
class UpgradeProxy final : public BasicProxy {
 public:
  UpgradeProxy() {
    onMessage<280002>(&UpgradeProxy::onTriggerNet280002Resp);
    onMessage<30103>(&UpgradeProxy::onNewDay);
    onMessage<280003>([this](const ResultAnswer&, const Place& asked) { seen.push_back(asked.index); });
  }
  void beforeInitSyncData() override { heard += "before "; }
  void afterInitSyncData(const Message& snapshot) override {
    heard += "after ";
    for (const Building& b : fromSnapshot<City>(snapshot).buildingInfos)
      pushRemainTime(key(b.index), b.levelTime, 280002, {b.buildingType, b.index}, &UpgradeProxy::confirmUpgrades);
  }
  void resetCountSyncData() override { heard += "reset "; }
  void confirmUpgrades(const std::vector<Place>& ended) { send<280002>(Places{ended}); }
  void onTriggerNet280002Resp(const Places& answer) {
    for (const Place& place : answer.buildingShortInfos) removeRemainTime(key(place.index));
  }
  void onNewDay() { heard += "day "; }
  bool askOnce() { return request<280002>(Places{}); }
  void onRefused() override { heard += Cause::now().isPlayer ? "his " : "anew "; }
  void lookAt(int index) { query<280003>(Place{1, index}); }
  bool askAboutAnotherType() { return requestWithContext<280003>(1, Place{1, 1}); }
  void leave() { send<280005>(Field{}); }
  void pullDown() { request<280005>(Field{}); }
  static std::string key(int index) { return "LvUp" + std::to_string(index); }

  std::string heard;
  std::vector<int> seen;
};

class BasicProxyTest : public LinkTest {
 protected:
  BasicProxyTest() : LinkTest(false) {}
  void logIn() {
    connect();
    server_.answer(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 1, "index": 1, "levelTime": 5},
      {"buildingType": 7, "index": 2, "levelTime": 5}, {"buildingType": 8, "index": 3, "levelTime": 0}]})");
    NetChannel::send<LOGIN_SNAPSHOT>();
    passTime(0.1);
  }
  UpgradeProxy& upgrades_ = proxy<UpgradeProxy>();
};

TEST_F(BasicProxyTest, asksForAllUpgradesThatEndTogetherUntilTheyAreConfirmed) {
  logIn();
  EXPECT_EQ(upgrades_.getRemainTime("LvUp1"), 5);
  EXPECT_EQ(upgrades_.getRemainTime("LvUp3"), 0);
  server_.forgetSent();
  server_.answer(280002, R"({"buildingShortInfos": [{"index": 1}]})");
  passTime(6);
  EXPECT_TRUE(server_.wasSent(
      280002, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1}, {"buildingType": 7, "index": 2}]})"));
  server_.forgetSent();
  server_.answer(280002, R"({"buildingShortInfos": [{"index": 2}]})");
  passTime(3);
  EXPECT_TRUE(server_.wasSent(280002, R"({"buildingShortInfos": [{"buildingType": 7, "index": 2}]})"));
  server_.forgetSent();
  passTime(20);
  EXPECT_THAT(takeSentCommands(), testing::IsEmpty());
}

TEST_F(BasicProxyTest, letsTheLinkGoWhenNothingIsConfirmed) {
  logIn();
  GameConfig::run().lastHeartbeatTime = Clock::now();
  server_.answer(280002, "{}");
  passTime(31);
  EXPECT_GT(GameConfig::run().lastHeartbeatTime, Clock::now() - 60);
  passTime(3);
  EXPECT_LT(GameConfig::run().lastHeartbeatTime, Clock::now() - 120);  // so the watch takes the link for dead
  GameProxys::onReconnect();
  EXPECT_EQ(upgrades_.getRemainTime("LvUp1"), 0);
  server_.forgetSent();
  passTime(5);
  EXPECT_THAT(takeSentCommands(), testing::IsEmpty());
}

TEST_F(BasicProxyTest, asksOneThingAtATimeUntilItIsAnsweredOrTheLinkIsLost) {
  logIn();
  server_.answer(280002, "{}");
  EXPECT_TRUE(upgrades_.askOnce());
  EXPECT_FALSE(upgrades_.askOnce());
  passTime(0.1);
  EXPECT_TRUE(upgrades_.askOnce());
  GameProxys::onReconnect();
  EXPECT_TRUE(upgrades_.askOnce());
}

TEST_F(BasicProxyTest, withoutALinkNothingIsAskedAndANewOneIsOffered) {
  logIn();
  server_.answer(280002, "null");
  upgrades_.askOnce();
  server_.drop();
  passTime(0.1);
  EXPECT_FALSE(upgrades_.isRequesting()) << "its answer is lost";
  ui_->closeMessageBox(ui_->boxes.size());  // the player declines a new link
  const size_t offers = ui_->boxes.size();
  {
    ScopedCause byItself({});
    EXPECT_FALSE(upgrades_.askOnce());
    EXPECT_EQ(ui_->boxes.size(), offers);
  }
  EXPECT_FALSE(upgrades_.askOnce());
  EXPECT_FALSE(upgrades_.isRequesting());
  EXPECT_EQ(ui_->boxes.size(), offers + 1);
}

TEST_F(BasicProxyTest, aSleepIsNoWaitingForAnAnswer) {
  logIn();
  server_.answer(280002, "null");
  upgrades_.askOnce();
  passTime(1);
  Clock::step(20);
  passTime(2);
  EXPECT_TRUE(GameConfig::run().isConnected);
  passTime(15);
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(BasicProxyTest, looksOnceWhileNothingChanges) {
  logIn();
  for (int command : {280003, 280005}) server_.answer(command, "{}");
  server_.forgetSent();
  for (int index : {1, 1, 2, 2, 1}) upgrades_.lookAt(index);
  upgrades_.leave();
  upgrades_.lookAt(1);
  passTime(0.3);
  EXPECT_THAT(takeSentCommands(), ElementsAre(280003, 280003, 280003, 280005, 280003));
  upgrades_.lookAt(2);
  passTime(0.3);
  server_.push(280003, "{}");
  passTime(0.3);
  EXPECT_THAT(upgrades_.seen, ElementsAre(1, 2, 1, 1, 2)) << "what the server says by itself answers no request";
}

TEST_F(BasicProxyTest, asksForTheStateAgainWhenWhatItOfferedIsRefused) {
  logIn();
  upgrades_.heard.clear();
  server_.answer(280005, R"({"rs": -1})");
  {
    CausedByPlayer scope;
    upgrades_.pullDown();
  }
  passTime(0.1);
  EXPECT_EQ(upgrades_.heard, "anew ") << "asked in silence: another refusal would hide the first one";
}

TEST_F(BasicProxyTest, reportsAHandlerThatTakesAnotherTypeThanWasAsked) {
  logIn();
  server_.answer(280003, "{}");
  upgrades_.askAboutAnotherType();
  passTime(0.1);
  EXPECT_THAT(upgrades_.seen, testing::IsEmpty());
  EXPECT_THAT(takeFaults(), ElementsAre(testing::HasSubstr("280003 was asked with")));
}

TEST_F(BasicProxyTest, leavesAServerThatAnswersNoRequest) {
  logIn();
  server_.answer(280002, "null");
  upgrades_.askOnce();
  passTime(14);
  EXPECT_TRUE(GameConfig::run().isConnected);
  passTime(3);
  EXPECT_FALSE(GameConfig::run().isConnected);
  ASSERT_EQ(ui_->boxes.size(), 1u);
  ui_->boxes[0].onOk();
  passTime(20);
  EXPECT_TRUE(GameConfig::run().isConnected);
  EXPECT_TRUE(upgrades_.askOnce());
}

TEST_F(BasicProxyTest, hearsOfTheLoginAndOfANewDayInOrder) {
  logIn();
  server_.push(30103, "{}");
  passTime(0.1);
  EXPECT_EQ(upgrades_.heard, "before after day reset ");
}

}  // namespace
