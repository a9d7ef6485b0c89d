#include "game/guide_manager.h"
#include "game/local_db_manager.h"
#include "game/proxy/city/city_test.h"

namespace {

constexpr int kBarracksGuide = 202, kFirstGuide = GuideManager::EndGuideId;
constexpr BuildingPos kBarracks{BuildingTypeConfig::BARRACK, 2};

class GuideTest : public CityTest {
 protected:
  void SetUp() override {
    server_.meddle([this](int command, Json& message) {
      if (command == LOGIN_SNAPSHOT) message["actorInfo"]["newGift"] = int(!isNew_);
      return StandInServer::passOn;
    });
    logIn();
    storeProgress("");
    for (int guide : {kBarracksGuide, kFirstGuide}) LocalDBManager::setValueForKey(fmt::format("guide{}", guide), "");
  }

  // Where the device says that a guide was interrupted: "104-9" is step 9 of guide 104, the first one.
  static void storeProgress(const std::string& step) { LocalDBManager::setValueForKey("guideSnapshot", step); }
  static std::string storedProgress() { return LocalDBManager::getValueForKey("guideSnapshot").value_or(""); }

  bool isNew_ = true;  // as the server sees the player
};

TEST_F(GuideTest, anInterruptedGuideGoesOnWhereItsTargetCanBeReached) {
  struct {
    const char* interruptedAt;
    bool isReconnected;
    const char* goesOnAt;
  } cases[] = {{"104-9", false, "104-10"}, {"104-9", true, "104-9"},    {"104-15", true, "104-11"},
               {"104-35", true, "104-33"}, {"104-8", false, "104-8"},   {"104-93", false, "104-93"},
               {"202-2", false, "202-2"},  {"104-94", false, "104-94"}, {"104-x", true, "104-x"}};
  for (const auto& [interruptedAt, isReconnected, goesOnAt] : cases) {
    storeProgress(interruptedAt);
    role_.setReConnectState(isReconnected);

    GuideManager::onEnterScene();
    EXPECT_EQ(storedProgress(), goesOnAt) << interruptedAt;
    EXPECT_FALSE(role_.getReConnectState()) << "or the next login would take it for a lost link";
    GuideManager::skipGuide();
  }
}

TEST_F(GuideTest, aGuideInTheCampaignGoesOnThereAtOnce) {
  storeProgress("104-37");
  GuideManager::onEnterScene();
  EXPECT_TRUE(ui_->isModuleShow("DungeonModule"));
}

TEST_F(GuideTest, onlyNewPlayersGoOnWithTheFirstGuide) {
  for (bool isNew : {true, false}) {
    isNew_ = isNew;
    logIn();
    storeProgress("104-7");
    GuideManager::onEnterScene();
    EXPECT_EQ(GuideManager::isStartGuide(), isNew);
    GuideManager::finalize();
  }
}

// The player has asked for a name here, was refused, and has then made his role on another device.
TEST_F(GuideTest, whoHasPlayedElsewhereIsToldNoNewcomersStory) {
  isNew_ = false;
  logIn();
  GuideManager::awaitRole();
  EXPECT_FALSE(GuideManager::beginStory());
}

TEST_F(GuideTest, withoutAnOrderTheStepThatSpeedsItUpIsOver) {
  auto orders = [this] { return buildingAt(kBarracks)->productionInfos; };
  while (!orders().empty()) {
    city_.cancelProduction(kBarracks, orders().back().order);
    passTime(0.2);
  }

  storeProgress("104-51");
  GuideManager::onEnterScene();
  EXPECT_EQ(storedProgress(), "104-52");
}

// The order that step 7 gives in the barracks has no answer when the link breaks. The server may have heard it or not.
TEST_F(GuideTest, aStepIsRepeatedOnlyIfItsRequestWasLost) {
  constexpr int infantry = 101;
  for (bool isHeard : {false, true}) {
    storeProgress("104-7");
    role_.setReConnectState(true);
    GuideManager::onEnterScene();
    GuideManager::goTo(7);
    passTime(0.2);

    if (!isHeard) server_.ignore(BuildingProxy::PRODUCE);
    GuideManager::beginPress();
    ASSERT_TRUE(city_.produce(kBarracks, infantry, 10));
    GuideManager::nextAction();
    if (!isHeard) passTime(0.2);
    EXPECT_FALSE(GuideManager::noteAnswer());
    if (isHeard) server_.poll();  // it takes the order, but its answer is lost

    server_.drop();
    server_.answerByRules(BuildingProxy::PRODUCE);
    passTime(0.2);
    connect();
    logIn();
    role_.setReConnectState(true);
    GuideManager::onEnterScene();
    EXPECT_EQ(storedProgress(), isHeard ? "104-8" : "104-6");
    GuideManager::skipGuide();
  }
}

TEST_F(GuideTest, oneGuideRunsAtATimeAndOnlyOnceUnlessItIsRepeated) {
  using IfSeen = GuideManager::IfSeen;
  int timesEnded = 0;
  Owner owner;
  EXPECT_TRUE(GuideManager::trigger(kBarracksGuide, IfSeen::SKIP, handler(&owner, [&timesEnded] { ++timesEnded; })));
  EXPECT_FALSE(GuideManager::trigger(kFirstGuide, IfSeen::REPEAT));
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(NetChannel::LOG_EVENT, R"({"eventId": 202001})"));

  while (GuideManager::isStartGuide()) {
    GuideManager::nextAction();
    passTime(0.2);
  }
  EXPECT_EQ(timesEnded, 1);
  EXPECT_FALSE(ui_->isModuleShow("GuideModule"));
  EXPECT_FALSE(server_.wasSent(RoleProxy::TAKE_NEWCOMERS_GIFT, "{}"));

  EXPECT_FALSE(GuideManager::trigger(kBarracksGuide));
  EXPECT_TRUE(GuideManager::trigger(kBarracksGuide, IfSeen::REPEAT));
  GuideManager::skipGuide();
  EXPECT_EQ(timesEnded, 1);

  GameConfig::run().isTriggerGuide = false;
  EXPECT_FALSE(GuideManager::trigger(kBarracksGuide, IfSeen::REPEAT));
}

TEST_F(GuideTest, theNewcomersGiftIsNeverLost) {
  GuideManager::trigger(kFirstGuide);
  passTime(0.2);
  GuideManager::skipGuide();
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(RoleProxy::TAKE_NEWCOMERS_GIFT, "{}"));
  EXPECT_TRUE(server_.wasSent(NetChannel::LOG_EVENT, R"({"eventId": 104999})"))
      << "999 stands for a guide that was skipped";

  // The message that takes the gift went astray with the link.
  server_.answer(LOGIN_SNAPSHOT, R"({"rs": 0, "actorInfo": {"name": "刘备", "newGift": 0}})");
  logIn();
  GuideManager::onEnterScene();
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(RoleProxy::TAKE_NEWCOMERS_GIFT, "{}"));
}

}  // namespace
