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
#include "game/way_home.h"
#include "modules/module_test.h"
#include "modules/subjects.h"
#include "platform/scene/text.h"

namespace {

class UnlockTest : public ModuleTest {
 protected:
  UnlockTest()
      : ModuleTest([](ModuleRegistry& modules) {
          addCityModules(modules);
          addGuideModules(modules);
        }) {}
  void SetUp() override {
    ModuleTest::SetUp();
    open({Modules::MainSceneModule.name, Modules::RoleInfoModule.name, Modules::ToolbarModule.name});
    for (int kind = 1; kind <= 3; ++kind)  // as if he had read what other tests have left on the device
      LocalDBManager::setValueForKey("announced" + std::to_string(kind), "99");
  }
  void reach(int level) {
    receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": )" + std::to_string(level) + "}]}");
  }
  bool announces() { return state_.isModuleShow(Modules::UnlockModule.name); }
  std::string info() {
    BasicPanel& panel = *state_.getModule(Modules::UnlockModule.name)->getMainPanel();
    return panel.getPanelRoot().find<Text>("slot/infoTxt").text();
  }
  // Presses the widget itself: without a link a message box lies in front of it.
  void tapScreen() { Taps::press(state_.getModule(Modules::UnlockModule.name)->getMainPanel()->getPanelRoot()); }
  void comeBack() {
    logInAgain(world_.player.snapshot());
    goHome();
    MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
    passTime(3.5);  // its pictures may come late
  }
  Node& room() { return state_.getGameLayer().getScaledLayer(ModuleLayer::UI_POP_LAYER); }
};

TEST_F(UnlockTest, announcesEveryFunctionOfARiseAndLetsTheQueueGoOn) {
  reach(28);      // from 24: one function opens at 25, one at 28
  passTime(2.2);  // the level-up is shown first
  ASSERT_TRUE(announces());
  std::string first = info();
  tapScreen();  // too early to have been read
  EXPECT_EQ(info(), first);
  passTime(1);
  tapScreen();
  passTime(0.6);
  ASSERT_TRUE(announces());
  EXPECT_NE(info(), first);
  EXPECT_FALSE(EffectQueueManager::isComplete());
  passTime(1);
  tapScreen();
  passTime(0.5);
  EXPECT_FALSE(announces());
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(UnlockTest, theQueueGoesOnHoweverTheAnnouncementEnds) {
  for (bool releases : {false, true}) {
    reach(releases ? 28 : 25);
    passTime(2.2);
    ASSERT_TRUE(announces());
    if (releases) {
      state_.getModules().finalizeModule({Modules::UnlockModule});
    } else {
      clearTheWay();
    }
    passTime(0.5);
    EXPECT_TRUE(EffectQueueManager::isComplete()) << releases;
  }
}

TEST_F(UnlockTest, announcesWhatAnAnswerHasOpenedToWhoHasTappedOn) {
  const double asked = Clock::seconds();
  passTime(0.1);
  Taps::noteTap();
  {
    Answering late(asked);
    reach(25);
  }
  passTime(2.2);
  EXPECT_TRUE(announces());
}

TEST_F(UnlockTest, announcesAnewWhatALostLinkHasCutShort) {
  world_.player.add(PlayerPowerDefine::POWER_level, 4);
  reach(28);  // the function that opens at 25 is shown first
  passTime(2.2);
  ASSERT_TRUE(announces());
  rememberAnnounced(rowOf(FunctionId::ADVISERS));
  comeBack();
  ASSERT_TRUE(announces());
  tapScreen();
  passTime(0.5);
  EXPECT_FALSE(announces());
  comeBack();
  EXPECT_FALSE(announces()) << "he has seen it";
}

TEST_F(UnlockTest, repeatsOnlyWhatHeHasNotRead) {
  announceUnlocked(OpensBy::ROLE_LEVEL, 7, 8);  // two functions
  passTime(2.2);
  tapScreen();
  passTime(1);
  const std::string second = info();
  comeBack();
  ASSERT_TRUE(announces());
  EXPECT_EQ(info(), second);
  tapScreen();
  passTime(0.5);
  EXPECT_FALSE(announces());
}

TEST_F(UnlockTest, gainsFollowEachOtherAndLeaveNothingBehind) {
  const std::vector<RewardItem> rewards(40, {GamePowerConfig::Item, 1034, 2});
  const std::vector<RewardItem> few = {{GamePowerConfig::Item, 1034, 2}, {GamePowerConfig::Item, 1035, 0}};
  state_.playAnimation({.type = GainAnimation::CapactityAnimation, .fightingOldVar = 980, .fightingVar = 1020});
  state_.playAnimation({GainAnimation::GetGoodsEffect, rewards});
  state_.playAnimation({GainAnimation::BagFreshFly, few});
  state_.playAnimation({.type = GainAnimation::LevelUpAnimation});
  state_.playAnimation({.type = GainAnimation::GuideRewardEffect});
  double seconds = 0;
  for (; !EffectQueueManager::isComplete() && seconds < 20; seconds += 0.1) passTime(0.1);
  EXPECT_LT(seconds, 11);  // however long the list is
  passTime(2);
  EXPECT_TRUE(room().children().empty());
}

TEST_F(UnlockTest, noticesRunOneAfterAnother) {
  receive(140008, R"({"info": [{"name": "甲", "mess": "集合", "type": 3241}, {"mess": "nobody"}]})");
  receive(140008, R"({"info": [{"name": "乙", "mess": "出征", "type": 3363}]})");
  auto shown = [&] {
    std::string text;
    for (auto& strip : room().children()) {
      for (const char* part : {"nameTxt", "window/txt"})
        if (auto* txt = dynamic_cast<Text*>(strip->lookUp(part))) text += txt->text();
    }
    return text;
  };
  passTime(1);
  EXPECT_EQ(shown(), "甲:集合");
  passTime(6.5);
  EXPECT_EQ(shown(), "乙:出征");
  passTime(8);
  EXPECT_EQ(shown(), "");
}

TEST_F(UnlockTest, aNoticeIsReadAfterTheBattleThatHasHiddenIt) {
  GameLayer& layers = GameLayer::current();
  receive(140008, R"({"info": [{"name": "甲", "mess": "停服维护"}]})");
  passTime(1);
  layers.hideAllLayerExcept(ModuleLayer::UI_TOP_LAYER, ModuleLayer::TOP_LAYER);  // as a battle does
  passTime(10);
  EXPECT_TRUE(room().children().empty());
  layers.resetLayers();
  passTime(1.1);
  EXPECT_FALSE(room().children().empty());
}

}  // namespace
