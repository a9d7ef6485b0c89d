// The effect queue with what it shows: gains, and the announcement of what has opened.
#include "component/screen/tap.h"
#include "framework/app_event.h"
#include "game/answering.h"
#include "game/effect_queue_manager.h"
#include "game/local_db_manager.h"
#include "game/modules/city.h"
#include "game/modules/guide.h"
#include "game/player_power_define.h"
#include "game/proxy/player/unlocked.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/way_home.h"
#include "modules/module_test.h"
#include "platform/scene/text.h"

namespace {

// The player is at level 24. Each of these levels opens one function.
constexpr int kOpensOrdnance = 25, kOpensAdvisers = 28;

class UnlockTest : public ModuleTest {
 protected:
  void SetUp() override {
    ModuleTest::SetUp();
    open({Modules::MainSceneModule, Modules::RoleInfoModule, Modules::ToolbarModule});
    // Functions up to level 99 count as announced, so that none is left over from other tests.
    for (int kind = 1; kind <= 3; ++kind) LocalDBManager::setValueForKey("announced" + std::to_string(kind), "99");
  }

  static void setLevel(int level) { changeAttributes({{PlayerPowerDefine::POWER_level, level}}); }
  static void waitForLevelUp() { passTime(2.2); }  // it is shown before the announcement

  bool isAnnouncing() { return state_.isModuleShow(Modules::UnlockModule); }
  Node& announcement() { return screen(Modules::UnlockModule).getMainPanel()->getPanelRoot(); }
  std::string announcedText() { return textOf(announcement(), "slot/infoTxt"); }
  // Presses the widget itself: without a link a message box lies in front of it.
  void tapAnnouncement() { Taps::press(announcement()); }

  void logInAgainAndGoHome() {
    logInAgain(world_.player.snapshot());
    goHome();
    MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
    passTime(3.5);  // the announcement's pictures may come late
  }
  // Where gains and notices are shown.
  Node& popLayer() { return state_.getGameLayer().getScaledLayer(ModuleLayer::UI_POP_LAYER); }
};

TEST_F(UnlockTest, allThatARiseOpensIsAnnouncedInTurnBeforeTheQueueGoesOn) {
  setLevel(kOpensAdvisers);
  waitForLevelUp();
  ASSERT_TRUE(isAnnouncing());
  const std::string first = announcedText();

  tapAnnouncement();
  EXPECT_EQ(announcedText(), first) << "nobody can have read it so soon";

  passTime(1);
  tapAnnouncement();
  passTime(0.6);
  ASSERT_TRUE(isAnnouncing());
  EXPECT_NE(announcedText(), first);
  EXPECT_FALSE(EffectQueueManager::isComplete());

  passTime(1);
  tapAnnouncement();
  passTime(0.5);
  EXPECT_FALSE(isAnnouncing());
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(UnlockTest, theQueueGoesOnHoweverTheAnnouncementEnds) {
  for (bool freesModule : {false, true}) {
    setLevel(freesModule ? kOpensAdvisers : kOpensOrdnance);
    waitForLevelUp();
    ASSERT_TRUE(isAnnouncing());

    if (freesModule) {
      state_.getModules().finalizeModule({Modules::UnlockModule});
    } else {
      clearTheWay();
    }
    passTime(0.5);
    EXPECT_TRUE(EffectQueueManager::isComplete()) << freesModule;
  }
}

TEST_F(UnlockTest, whatALateAnswerOpensIsAnnouncedThoughThePlayerHasTappedOn) {
  const double askedAt = Clock::seconds();
  passTime(0.1);
  Taps::noteTap();
  {
    const Answering late(askedAt);
    announceUnlocked(OpensBy::ROLE_LEVEL, kOpensOrdnance - 1, kOpensOrdnance);
  }

  passTime(1);
  EXPECT_TRUE(isAnnouncing());
}

TEST_F(UnlockTest, anAnnouncementThatALostLinkHasCutShortComesAgain) {
  world_.player.add(PlayerPowerDefine::POWER_level, 4);
  setLevel(kOpensAdvisers);
  waitForLevelUp();
  ASSERT_TRUE(isAnnouncing());

  rememberAnnounced(rowOf(FunctionId::ADVISERS));  // so only the ordnance is left to be announced
  logInAgainAndGoHome();
  ASSERT_TRUE(isAnnouncing());
  tapAnnouncement();
  passTime(0.5);
  EXPECT_FALSE(isAnnouncing());

  logInAgainAndGoHome();
  EXPECT_FALSE(isAnnouncing()) << "the player has read it";
}

TEST_F(UnlockTest, onlyWhatThePlayerHasNotReadIsAnnouncedAgain) {
  constexpr int opensTwoFunctions = 8;
  announceUnlocked(OpensBy::ROLE_LEVEL, opensTwoFunctions - 1, opensTwoFunctions);
  passTime(2.2);
  tapAnnouncement();
  passTime(1);
  const std::string second = announcedText();

  logInAgainAndGoHome();
  ASSERT_TRUE(isAnnouncing());
  EXPECT_EQ(announcedText(), second);

  tapAnnouncement();
  passTime(0.5);
  EXPECT_FALSE(isAnnouncing());
}

TEST_F(UnlockTest, gainsFollowEachOtherAndLeaveNothingBehind) {
  constexpr int smallSilver = 1034, silver = 1035;  // rows of ItemConfig
  const std::vector<RewardItem> many(40, {GamePowerConfig::Item, smallSilver, 2});
  const std::vector<RewardItem> few = {{GamePowerConfig::Item, smallSilver, 2}, {GamePowerConfig::Item, silver, 0}};
  state_.playAnimation({.type = GainAnimation::CapactityAnimation, .fightingOldVar = 980, .fightingVar = 1020});
  state_.playAnimation({GainAnimation::GetGoodsEffect, many});
  state_.playAnimation({GainAnimation::BagFreshFly, few});
  state_.playAnimation({.type = GainAnimation::LevelUpAnimation});
  state_.playAnimation({.type = GainAnimation::GuideRewardEffect});

  double seconds = 0;
  for (; !EffectQueueManager::isComplete() && seconds < 20; seconds += 0.1) passTime(0.1);
  EXPECT_GT(seconds, 8) << "gains that all play at once take half of this";
  EXPECT_LT(seconds, 11) << "a long list must not take longer than a short one";

  passTime(2);
  EXPECT_TRUE(popLayer().children().empty());
}

TEST_F(UnlockTest, noticesRunOneAfterAnother) {
  receive(ChatProxy::NOTICES_PUBLISHED,
          R"({"info": [{"name": "甲", "mess": "集合", "type": 3241}, {"mess": "nobody"}]})");
  receive(ChatProxy::NOTICES_PUBLISHED, R"({"info": [{"name": "乙", "mess": "出征", "type": 3363}]})");
  auto shownNotice = [this] {
    std::string senderAndWords;
    for (auto& strip : popLayer().children()) {
      for (const char* part : {"nameTxt", "window/txt"})
        if (auto* text = dynamic_cast<Text*>(strip->lookUp(part))) senderAndWords += text->text();
    }
    return senderAndWords;
  };

  passTime(1);
  EXPECT_EQ(shownNotice(), "甲:集合");
  passTime(6.5);
  EXPECT_EQ(shownNotice(), "乙:出征") << "a notice that nobody has sent isn't shown";
  passTime(8);
  EXPECT_EQ(shownNotice(), "");
}

TEST_F(UnlockTest, aNoticeIsReadAfterTheBattleThatHasHiddenIt) {
  GameLayer& layers = GameLayer::current();
  receive(ChatProxy::NOTICES_PUBLISHED, R"({"info": [{"name": "甲", "mess": "停服维护"}]})");
  passTime(1);
  layers.hideAllLayerExcept(ModuleLayer::UI_TOP_LAYER, ModuleLayer::TOP_LAYER);  // as a battle does
  passTime(10);
  EXPECT_TRUE(popLayer().children().empty());

  layers.resetLayers();
  passTime(1.1);
  EXPECT_FALSE(popLayer().children().empty());
}

}  // namespace
