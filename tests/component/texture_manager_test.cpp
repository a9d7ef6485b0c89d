#include "component/screen/texture_manager.h"

#include <gmock/gmock.h>

#include "component/screen/effects.h"
#include "component/state_test.h"
#include "platform/scene/button.h"
#include "platform/scene/frame_clip.h"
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
  PlainModule() { addPanels<PlainPanel>(); }
};
class TextureManagerTest : public StateTest {
 protected:
  TextureManagerTest() : StateTest(GameStates::Login) {}
  void registerModules(ModuleRegistry& modules) override {
    modules.add<PlainModule>(First);
    modules.add<PlainModule>(Second);
  }
};

TEST_F(TextureManagerTest, aTextureGoesWithTheLastModuleThatUsesIt) {
  const std::string key = "ui/heroIcon_ui_resouce_big_0.pvr.ccz", url = "images/heroIcon/7.png";
  Sprite a, b;
  openModule(First);
  TextureManager::updateImageView(a, url);
  openModule(Second);
  TextureManager::updateImageView(b, url);
  getModules().finalizeModule({std::string(Second.name)});
  EXPECT_THAT(TextureCache::keys(), Contains(key));
  getModules().finalizeModule({std::string(First.name)});
  EXPECT_THAT(TextureCache::keys(), Not(Contains(key)));
}

TEST_F(TextureManagerTest, aClipsTextureGoesWithItsModule) {
  Node place;
  openModule(First);
  openModule(Second);
  Effects::playClip("rpg-gears", place, First.name);
  const std::string key = clipTextureKey("rpg-gears");
  getModules().finalizeModule({std::string(Second.name)});
  EXPECT_THAT(TextureCache::keys(), Contains(key));
  getModules().finalizeModule({std::string(First.name)});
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
  openModule(First);
  TextureManager::addEffectTextureKeys("rgb-effect", {});  // the effect's textures were there already
  getModules().finalizeModule({std::string(First.name)});
  EXPECT_THAT(TextureCache::keys(), Not(Contains("ui/titleIcon_ui_resouce_big_0.pvr.ccz")));
}

TEST_F(TextureManagerTest, preloadsTexturesThenFrameFilesOneByOne) {
  int done = 0;
  auto count = handler([&] { ++done; });
  TextureManager::preLoadImage({}, {}, count);
  EXPECT_EQ(done, 1);
  TextureManager::preLoadImage({"ui/common_ui_resouce_big_0.pvr.ccz", "no/such.png"},
                               {"ui/a.plist", "ui/b.plist", "ui/c.plist"}, count);
  passTime(0.09);
  EXPECT_EQ(done, 1);
  passTime(0.05);
  EXPECT_EQ(done, 2);
}

}  // namespace
