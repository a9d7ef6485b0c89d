#include "component/screen/scene_preload.h"

#include <gtest/gtest.h>

#include "component/screen/texture_manager.h"
#include "game/recording_phone.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "platform/scene/pictures.h"
#include "support/pass_time.h"

namespace {

TEST(ScenePreload, preloadingEndsWithThePicturesThatScreensShare) {
  Clock::stepByHand(1'000'000);
  ASSERT_EQ(Director::open("test", 640, 960), "");
  const std::string icons = Pictures::find("images/itemIcon/4013.png").texture->key();
  EXPECT_FALSE(ScenePreload::isRersistRes(icons));

  const std::string voicesOfYesterday = Files::writablePath() + "chat1970111";
  Files::createFolder(voicesOfYesterday);
  RecordingPhone phone(Phone::ANDROID);
  ScenePreload::preLoadImage();
  EXPECT_FALSE(Files::exists(voicesOfYesterday));

  EXPECT_FALSE(ScenePreload::preLoadComplete());
  for (int frame = 0; frame < 2000 && !ScenePreload::preLoadComplete(); ++frame) passTime(0.01, 0.01);
  EXPECT_TRUE(ScenePreload::preLoadComplete());
  EXPECT_TRUE(TextureCache::isReady("bg/scene/1_01.pvr.ccz"));
  EXPECT_FALSE(TextureCache::isReady("bg/map/map_bg.webp")) << "the city would wait for another screen's ground";

  TextureManager::removeTextureForKey(icons);
  const auto keys = TextureCache::keys();
  EXPECT_NE(std::find(keys.begin(), keys.end(), icons), keys.end()) << icons;

  Director::close();
  resetServices();
}

}  // namespace
