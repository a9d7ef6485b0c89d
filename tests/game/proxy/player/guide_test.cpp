#include "game/guide_manager.h"
#include "game/local_db_manager.h"
#include "game/proxy/city/city_test.h"

namespace {

constexpr int kBarrackGuide = 202, kFirstGuide = GuideManager::EndGuideId;

class GuideTest : public CityTest {
 protected:
  void SetUp() override {
    server_.meddle([this](int command, Json& message) {
      if (command == 20000) message["actorInfo"]["newGift"] = int(!isNew_);
      return StandInServer::passOn;
    });
    logIn();
    LocalDBManager::setValueForKey("guideSnapshot", "");
    for (int guide : {kBarrackGuide, kFirstGuide}) LocalDBManager::setValueForKey(fmt::format("guide{}", guide), "");
  }
  static std::string stored() { return LocalDBManager::getValueForKey("guideSnapshot").value_or(""); }
  bool isNew_ = true;  // as the server sees the player
};

TEST_F(GuideTest, goesOnWhereItsTargetCanBeReached) {
  struct {
    const char* stored;
    bool isReconnected;
    const char* expected;
  } cases[] = {{"104-9", false, "104-10"}, {"104-9", true, "104-9"},    {"104-15", true, "104-11"},
               {"104-35", true, "104-33"}, {"104-8", false, "104-8"},   {"104-93", false, "104-93"},
               {"202-2", false, "202-2"},  {"104-94", false, "104-94"}, {"104-x", true, "104-x"}};
  for (const auto& [was, isReconnected, expected] : cases) {
    LocalDBManager::setValueForKey("guideSnapshot", was);
    role_.setReConnectState(isReconnected);
    GuideManager::onEnterScene();
    EXPECT_EQ(stored(), expected) << was;
    EXPECT_FALSE(role_.getReConnectState()) << "or the next login would take it for a lost link";
    GuideManager::skipGuide();
  }
}

TEST_F(GuideTest, goesOnInTheCampaignBeforeTheCityIsSeen) {
  LocalDBManager::setValueForKey("guideSnapshot", "104-37");
  GuideManager::onEnterScene();
  EXPECT_TRUE(ui_->isModuleShow("DungeonModule"));
}

TEST_F(GuideTest, nobodyIsSentThroughTheFirstOneAgain) {
  for (bool goesOn : {true, false}) {
    isNew_ = goesOn;
    logIn();
    LocalDBManager::setValueForKey("guideSnapshot", "104-7");
    GuideManager::onEnterScene();
    EXPECT_EQ(GuideManager::isStartGuide(), goesOn);
    GuideManager::finalize();
  }
}

// A name was refused here, and he has made the role on another device.
TEST_F(GuideTest, whoHasPlayedElsewhereIsToldNoNewcomersStory) {
  isNew_ = false;
  logIn();
  GuideManager::awaitRole();
  EXPECT_FALSE(GuideManager::beginStory());
}

TEST_F(GuideTest, withoutAnOrderThereIsNothingToPayOff) {
  while (!city_.getBuildingInfo(9, 2)->productionInfos.empty()) {
    city_.cancelProduction({9, 2}, city_.getBuildingInfo(9, 2)->productionInfos.back().order);
    passTime(0.2);
  }
  LocalDBManager::setValueForKey("guideSnapshot", "104-51");
  GuideManager::onEnterScene();
  EXPECT_EQ(stored(), "104-52");
}

// The barracks' order at step 7 has no answer when the link breaks. The server may have heard it or not.
TEST_F(GuideTest, repeatsWhatWasLostWithTheLinkAndNothingElse) {
  for (bool isHeard : {false, true}) {
    LocalDBManager::setValueForKey("guideSnapshot", "104-7");
    role_.setReConnectState(true);
    GuideManager::onEnterScene();
    GuideManager::goTo(7);
    passTime(0.2);
    if (!isHeard) server_.answer(280006, "null");
    GuideManager::beginPress();
    ASSERT_TRUE(city_.produce({9, 2}, 101, 10));
    GuideManager::nextAction();
    passTime(isHeard ? 0 : 0.2);
    EXPECT_FALSE(GuideManager::noteAnswer());
    if (isHeard) server_.poll();
    server_.drop();
    server_.answerByRules(280006);
    passTime(0.2);
    connect();
    logIn();
    role_.setReConnectState(true);
    GuideManager::onEnterScene();
    EXPECT_EQ(stored(), isHeard ? "104-8" : "104-6");
    GuideManager::skipGuide();
  }
}

TEST_F(GuideTest, oneAtATimeAndOnceUnlessForced) {
  int ended = 0;
  Owner owner;
  EXPECT_TRUE(GuideManager::trigger(kBarrackGuide, GuideManager::IfSeen::SKIP, handler(&owner, [&ended] { ++ended; })));
  EXPECT_FALSE(GuideManager::trigger(kFirstGuide, GuideManager::IfSeen::REPEAT));
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(10002, R"({"eventId": 202001})"));
  while (GuideManager::isStartGuide()) {
    GuideManager::nextAction();
    passTime(0.2);
  }
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(ui_->isModuleShow("GuideModule"));
  EXPECT_FALSE(server_.wasSent(20301, "{}"));
  EXPECT_FALSE(GuideManager::trigger(kBarrackGuide));
  EXPECT_TRUE(GuideManager::trigger(kBarrackGuide, GuideManager::IfSeen::REPEAT));
  GuideManager::skipGuide();
  EXPECT_EQ(ended, 1);
  GameConfig::run().isTriggerGuide = false;
  EXPECT_FALSE(GuideManager::trigger(kBarrackGuide, GuideManager::IfSeen::REPEAT));
}

TEST_F(GuideTest, theGiftIsNeverLost) {
  GuideManager::trigger(kFirstGuide);
  passTime(0.2);
  GuideManager::skipGuide();
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(20301, "{}"));
  EXPECT_TRUE(server_.wasSent(10002, R"({"eventId": 104999})"));

  // The message that takes the gift went astray with the link.
  server_.answer(LOGIN_SNAPSHOT, R"({"rs": 0, "actorInfo": {"name": "刘备", "newGift": 0}})");
  logIn();
  GuideManager::onEnterScene();
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(20301, "{}"));
}

}  // namespace
