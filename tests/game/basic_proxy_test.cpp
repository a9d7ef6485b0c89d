#include "game/proxy/basic_proxy.h"

#include "game/link_test.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/start/system_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum BuildingProxy::Command;
// Stands for a request that only looks. A real server would cancel an upgrade, but here the tests say what is answered.
constexpr auto kLook = CANCEL_UPGRADE;

struct PlaceList {
  std::vector<BuildingPos> buildingShortInfos;
  FIELDS(buildingShortInfos)
};
struct DemolishRequest {
  int index = 0;
  FIELDS(index)
};
struct City {
  std::vector<BuildingInfo> buildingInfos;
  FIELDS(buildingInfos)
};

// A model like the real ones, for upgrades alone. It notes how it is called.
class UpgradeProxy final : public BasicProxy {
 public:
  UpgradeProxy() {
    onMessage<CONFIRM_UPGRADES>(&UpgradeProxy::onConfirmed);
    onMessage<SystemProxy::NEW_DAY>([this] { calls.push_back("new day"); });
    onMessage<kLook>([this](const ResultAnswer&, const BuildingPos& asked) { seenPlaces.push_back(asked.index); });
  }

  void beforeInitSyncData() override { calls.push_back("before login"); }
  void afterInitSyncData(const Message& snapshot) override {
    calls.push_back("after login");
    for (const BuildingInfo& building : fromSnapshot<City>(snapshot).buildingInfos) {
      pushRemainTime(countdownOf(building.index), building.levelTime, CONFIRM_UPGRADES, building.pos(),
                     &UpgradeProxy::confirm);
    }
  }
  void resetCountSyncData() override { calls.push_back("reset counts"); }
  void onRefused() override { calls.push_back(Cause::now().isPlayer ? "refused to the player" : "refused"); }

  int64_t secondsLeft(int index) const { return getRemainTime(countdownOf(index)); }
  bool requestConfirmation() { return request<CONFIRM_UPGRADES>(PlaceList{}); }
  void requestDemolition() { request<DEMOLISH>(DemolishRequest{}); }
  void sendDemolition() { send<DEMOLISH>(DemolishRequest{}); }
  void lookAt(int index) { query<kLook>(BuildingPos{1, index}); }
  void lookWithContextOfAnotherType() { requestWithContext<kLook>(1, BuildingPos{1, 1}); }

  std::vector<std::string> calls;
  std::vector<int> seenPlaces;

 private:
  static std::string countdownOf(int index) { return "LvUp" + std::to_string(index); }
  void confirm(const std::vector<BuildingPos>& ended) { send<CONFIRM_UPGRADES>(PlaceList{ended}); }
  void onConfirmed(const PlaceList& answer) {
    for (const BuildingPos& place : answer.buildingShortInfos) removeRemainTime(countdownOf(place.index));
  }
};

class BasicProxyTest : public LinkTest {
 protected:
  BasicProxyTest() : LinkTest(false) {}

  // Two upgrades end after 5 seconds.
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
  EXPECT_EQ(upgrades_.secondsLeft(1), 5);
  EXPECT_EQ(upgrades_.secondsLeft(3), 0);

  server_.forgetSent();
  server_.answer(CONFIRM_UPGRADES, R"({"buildingShortInfos": [{"index": 1}]})");
  passTime(6);
  EXPECT_TRUE(
      server_.wasSent(CONFIRM_UPGRADES,
                      R"({"buildingShortInfos": [{"buildingType": 1, "index": 1}, {"buildingType": 7, "index": 2}]})"));

  server_.forgetSent();
  server_.answer(CONFIRM_UPGRADES, R"({"buildingShortInfos": [{"index": 2}]})");
  passTime(3);
  EXPECT_TRUE(server_.wasSent(CONFIRM_UPGRADES, R"({"buildingShortInfos": [{"buildingType": 7, "index": 2}]})"));

  server_.forgetSent();
  passTime(20);
  EXPECT_THAT(takeSentCommands(), IsEmpty());
}

TEST_F(BasicProxyTest, letsTheLinkGoWhenNothingIsConfirmed) {
  logIn();
  server_.answer(CONFIRM_UPGRADES, "{}");
  passTime(31);
  EXPECT_TRUE(GameConfig::run().isConnected);
  passTime(3);
  EXPECT_FALSE(GameConfig::run().isConnected);

  GameProxys::onReconnect();
  EXPECT_EQ(upgrades_.secondsLeft(1), 0);
  server_.forgetSent();
  passTime(5);
  EXPECT_THAT(takeSentCommands(), IsEmpty());
}

TEST_F(BasicProxyTest, asksOneThingAtATimeUntilItIsAnsweredOrTheLinkIsLost) {
  logIn();
  server_.answer(CONFIRM_UPGRADES, "{}");
  EXPECT_TRUE(upgrades_.requestConfirmation());
  EXPECT_FALSE(upgrades_.requestConfirmation());

  passTime(0.1);
  EXPECT_TRUE(upgrades_.requestConfirmation());

  GameProxys::onReconnect();
  EXPECT_TRUE(upgrades_.requestConfirmation());
}

TEST_F(BasicProxyTest, withoutALinkNothingIsAskedAndANewOneIsOffered) {
  logIn();
  server_.ignore(CONFIRM_UPGRADES);
  upgrades_.requestConfirmation();
  server_.drop();
  passTime(0.1);
  EXPECT_FALSE(upgrades_.isRequesting()) << "its answer is lost";

  ui_->closeMessageBox(ui_->boxes.size());  // the player declines a new link
  const size_t offersBefore = ui_->boxes.size();
  {
    const ScopedCause byItself({});
    EXPECT_FALSE(upgrades_.requestConfirmation());
    EXPECT_EQ(ui_->boxes.size(), offersBefore);
  }

  EXPECT_FALSE(upgrades_.requestConfirmation());
  EXPECT_FALSE(upgrades_.isRequesting());
  EXPECT_EQ(ui_->boxes.size(), offersBefore + 1);
}

TEST_F(BasicProxyTest, theTimeThatThePhoneSleepsIsNoWaitingForAnAnswer) {
  logIn();
  server_.ignore(CONFIRM_UPGRADES);
  upgrades_.requestConfirmation();
  passTime(1);

  Clock::step(20);  // without a frame
  passTime(2);
  EXPECT_TRUE(GameConfig::run().isConnected);

  passTime(15);
  EXPECT_FALSE(GameConfig::run().isConnected);
}

TEST_F(BasicProxyTest, looksOnceWhileNothingChanges) {
  logIn();
  for (int command : {kLook, DEMOLISH}) server_.answer(command, "{}");
  server_.forgetSent();

  for (int index : {1, 1, 2, 2, 1}) upgrades_.lookAt(index);
  upgrades_.sendDemolition();
  upgrades_.lookAt(1);
  passTime(0.3);
  EXPECT_THAT(takeSentCommands(), ElementsAre(kLook, kLook, kLook, DEMOLISH, kLook));

  upgrades_.lookAt(2);
  passTime(0.3);
  server_.push(kLook, "{}");
  passTime(0.3);
  EXPECT_THAT(upgrades_.seenPlaces, ElementsAre(1, 2, 1, 1, 2)) << "what the server says by itself answers no request";
}

TEST_F(BasicProxyTest, asksForTheStateAgainWhenWhatItOfferedIsRefused) {
  logIn();
  upgrades_.calls.clear();
  server_.answer(DEMOLISH, R"({"rs": -1})");
  {
    const CausedByPlayer tap;
    upgrades_.requestDemolition();
  }
  passTime(0.1);

  // What the model asks then isn't the player's doing, or the text of another refusal would hide that of the first one.
  EXPECT_THAT(upgrades_.calls, ElementsAre("refused"));
}

TEST_F(BasicProxyTest, reportsAHandlerThatTakesAnotherTypeThanWasAsked) {
  logIn();
  server_.answer(kLook, "{}");
  upgrades_.lookWithContextOfAnotherType();
  passTime(0.1);
  EXPECT_THAT(upgrades_.seenPlaces, IsEmpty());
  EXPECT_THAT(takeFaults(), ElementsAre(testing::HasSubstr("280003 was asked with")));
}

TEST_F(BasicProxyTest, leavesAServerThatAnswersNoRequest) {
  logIn();
  server_.ignore(CONFIRM_UPGRADES);
  upgrades_.requestConfirmation();
  passTime(14);
  EXPECT_TRUE(GameConfig::run().isConnected);
  passTime(3);
  EXPECT_FALSE(GameConfig::run().isConnected);

  ASSERT_EQ(ui_->boxes.size(), 1u);
  ui_->boxes[0].onOk();  // the player wants a new link
  passTime(20);
  EXPECT_TRUE(GameConfig::run().isConnected);
  EXPECT_TRUE(upgrades_.requestConfirmation());
}

TEST_F(BasicProxyTest, hearsOfTheLoginAndOfANewDayInOrder) {
  logIn();
  server_.push(SystemProxy::NEW_DAY, "{}");
  passTime(0.1);
  EXPECT_THAT(upgrades_.calls, ElementsAre("before login", "after login", "new day", "reset counts"));
}

}  // namespace
