#include "component/screen/texture_manager.h"

#include <gmock/gmock.h>

#include "component/screen/effects.h"
#include "component/screen/screen_of.h"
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
using PlainModule = ScreenOf<ModuleShowType::NONE, PlainPanel>;

class TextureManagerTest : public StateTest {
 protected:
  TextureManagerTest() : StateTest(GameStates::Login) {}
  void registerModules(ModuleRegistry& modules) override {
    modules.add<PlainModule>(First);
    modules.add<PlainModule>(Second);
  }
  void release(ModuleName<> module) { getModules().finalizeModule({module}); }
};

TEST_F(TextureManagerTest, aTextureGoesWithTheLastModuleThatUsesIt) {
  const std::string heroIcons = "ui/heroIcon_ui_resouce_big_0.pvr.ccz";
  const std::string heroIcon = "images/heroIcon/7.png";
  Sprite firstView, secondView;
  openModule(First);
  TextureManager::updateImageView(firstView, heroIcon);
  openModule(Second);
  TextureManager::updateImageView(secondView, heroIcon);

  release(Second);
  EXPECT_THAT(TextureCache::keys(), Contains(heroIcons));
  release(First);
  EXPECT_THAT(TextureCache::keys(), Not(Contains(heroIcons)));
}

TEST_F(TextureManagerTest, aClipsTextureGoesWithItsModule) {
  openModule(First);
  openModule(Second);
  Effects::playClip("rpg-gears", getModule(First.name)->getRoot());
  const std::string gears = clipTextureKey("rpg-gears");

  release(Second);
  EXPECT_THAT(TextureCache::keys(), Contains(gears));
  release(First);
  EXPECT_THAT(TextureCache::keys(), Not(Contains(gears)));
}

TEST_F(TextureManagerTest, anotherPictureStandsInForAnUnknownOne) {
  const std::string unknown = "images/nowhere/1.png", lock = "images/newGui1/IconLock.png";
  Sprite view;

  const Size size = TextureManager::updateImageView(view, unknown);
  EXPECT_EQ(size, Pictures::find(TextureManager::missingImage).size);

  TextureManager::updateImageView(view, unknown, lock);
  EXPECT_EQ(view.size(), Pictures::find(lock).size);
}

TEST_F(TextureManagerTest, aButtonsPicturesChangeOneByOne) {
  const std::string normal = "images/newGui1/BtnMiniGreed1.png", pressed = "images/newGui1/BtnMiniGreed2.png";
  Button button;
  TextureManager::updateButtonNormal(button, normal);
  TextureManager::updateButtonPressed(button, pressed);
  EXPECT_EQ(button.picture().pixels, Pictures::find(normal).pixels);
  EXPECT_EQ(button.pressedPicture().pixels, Pictures::find(pressed).pixels);
}

TEST_F(TextureManagerTest, texturesThatAnEffectHasLoadedGoWithTheModuleThatPlaysIt) {
  const std::string loadedBefore = "bg/drama/dramaBg.jpg", titles = "ui/titleIcon_ui_resouce_big_0.pvr.ccz";
  TextureCache::load(loadedBefore);
  auto load = [&] {
    TextureCache::load(loadedBefore);
    TextureCache::load(titles);
  };
  const std::vector<std::string> added = TextureManager::addDiffTextureKey(load, false);
  EXPECT_THAT(added, ElementsAre(titles));

  TextureManager::addEffectTextureKeys("rgb-effect", added);
  openModule(First);
  TextureManager::addEffectTextureKeys("rgb-effect", {});  // played again, the effect loads nothing new
  release(First);
  EXPECT_THAT(TextureCache::keys(), Not(Contains(titles)));
}

TEST_F(TextureManagerTest, frameFilesArePreloadedOneByOne) {
  int preloads = 0;
  auto countPreload = handler([&] { ++preloads; });

  TextureManager::preLoadImage({}, {}, countPreload);
  EXPECT_EQ(preloads, 1);

  TextureManager::preLoadImage({"ui/common_ui_resouce_big_0.pvr.ccz", "no/such.png"},
                               {"ui/a.plist", "ui/b.plist", "ui/c.plist"}, countPreload);
  passTime(0.09);
  EXPECT_EQ(preloads, 1);
  passTime(0.05);
  EXPECT_EQ(preloads, 2);
}

}  // namespace
