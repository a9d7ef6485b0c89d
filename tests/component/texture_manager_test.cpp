#include "component/texture_manager.h"

#include <gmock/gmock.h>

#include "component/basic_module.h"
#include "component/game_base_state.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/per_run.h"
#include "platform/scene/button.h"
#include "platform/scene/director.h"
#include "platform/scene/pictures.h"

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

constexpr ModuleName<> First{"TestFirstModule"}, Second{"TestSecondModule"};

class PlainPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestShopPanel";
  explicit PlainPanel(const PanelPlace& place) : BasicPanel(place) {}
};
class PlainModule : public BasicModule {
 public:
  PlainModule() { panels<PlainPanel>(); }
};
class PlainState : public GameBaseState {
 public:
  PlainState() : GameBaseState(GameStates::Login) {}
  void changeState(GameStates) override {}
  void registerModules(ModuleRegistry& modules) override {
    modules.add<PlainModule>(First);
    modules.add<PlainModule>(Second);
  }
};

class TextureManagerTest : public testing::Test {
 protected:
  void SetUp() override {
    Clock::stepByHand(1'000'000);
    Files::searchFirst(SOURCE_DIR "/tests/component/res");
    ASSERT_EQ(Director::open("test", 640, 960), "");
    state.enter();
  }
  void TearDown() override {
    state.exit();
    Director::close();
    endRun();
  }
  void play(double seconds) {
    for (; seconds > 0.001; seconds -= 0.01) {
      Clock::step(0.01);
      Director::frame(0.01, false);
    }
  }
  PlainState state;
};

TEST_F(TextureManagerTest, aTextureGoesWithTheLastModuleThatUsesIt) {
  const std::string key = "ui/heroIcon_ui_resouce_big_0.pvr.ccz", url = "images/heroIcon/7.png";
  Sprite a, b;
  state.openModule(First);
  TextureManager::updateImageView(a, url);
  state.openModule(Second);
  TextureManager::updateImageView(b, url);
  state.getModules().finalizeModule({std::string(Second.name)});
  EXPECT_THAT(TextureCache::keys(), Contains(key));
  state.getModules().finalizeModule({std::string(First.name)});
  EXPECT_THAT(TextureCache::keys(), Not(Contains(key)));
}

TEST_F(TextureManagerTest, somethingStandsInForAnUnknownPicture) {
  Sprite view;
  Size size = TextureManager::updateImageView(view, "images/nowhere/1.png");
  EXPECT_EQ(size, Pictures::find(TextureManager::missingImage).size);
  TextureManager::updateImageView(view, "images/nowhere/1.png", "images/newGui1/IconLock.png");
  EXPECT_EQ(view.size(), Pictures::find("images/newGui1/IconLock.png").size);
}

TEST_F(TextureManagerTest, aButtonsPicturesChangeOneByOne) {
  Button button;
  TextureManager::updateButtonNormal(button, "images/newGui1/BtnMiniGreed1.png");
  TextureManager::updateButtonPressed(button, "images/newGui1/BtnMiniGreed2.png");
  EXPECT_EQ(button.picture().pixels, Pictures::find("images/newGui1/BtnMiniGreed1.png").pixels);
  EXPECT_EQ(button.pressedPicture().pixels, Pictures::find("images/newGui1/BtnMiniGreed2.png").pixels);
}

TEST_F(TextureManagerTest, findsWhatALoaderAddsAndRemembersItForAnEffect) {
  TextureCache::load("bg/drama/dramaBg.jpg");
  auto load = [] {
    TextureCache::load("bg/drama/dramaBg.jpg");
    TextureCache::load("ui/titleIcon_ui_resouce_big_0.pvr.ccz");
  };
  auto added = TextureManager::addDiffTextureKey(load, false);
  EXPECT_THAT(added, ElementsAre("ui/titleIcon_ui_resouce_big_0.pvr.ccz"));
  TextureManager::addEffectTextureKeys("rgb-effect", added);
  state.openModule(First);
  TextureManager::addEffectTextureKeys("rgb-effect", {});  // its textures were there already
  state.getModules().finalizeModule({std::string(First.name)});
  EXPECT_THAT(TextureCache::keys(), Not(Contains("ui/titleIcon_ui_resouce_big_0.pvr.ccz")));
}

TEST_F(TextureManagerTest, preloadsTexturesThenFrameFilesOneByOne) {
  int done = 0;
  auto count = handler([&] { ++done; });
  TextureManager::preLoadImage({}, {}, count);
  EXPECT_EQ(done, 1);
  TextureManager::preLoadImage({"ui/common_ui_resouce_big_0.pvr.ccz", "no/such.png"},
                               {"ui/a.plist", "ui/b.plist", "ui/c.plist"}, count);
  play(0.09);
  EXPECT_EQ(done, 1);
  play(0.05);
  EXPECT_EQ(done, 2);
}

}  // namespace
