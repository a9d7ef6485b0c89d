#include "platform/scene/audio.h"

#include <SDL2/SDL_mixer.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "platform/core/per_run.h"

namespace {

class AudioTest : public testing::Test {
 protected:
  void SetUp() override { setenv("SDL_AUDIODRIVER", "dummy", 1); }
  void TearDown() override { endRun(); }
};

TEST_F(AudioTest, playsOnePieceOfMusicAtATime) {
  EXPECT_FALSE(Audio::isMusicPlaying());
  Audio::playMusic("sounds/BGM_city.ogg");
  EXPECT_TRUE(Audio::isMusicPlaying());
  Audio::pauseMusic(), Audio::resumeMusic();
  EXPECT_TRUE(Audio::isMusicPlaying());
  Audio::playMusic("sounds/no_such_music.ogg");
  EXPECT_FALSE(Audio::isMusicPlaying());
  Audio::playMusic("sounds/BGM_login.ogg"), Audio::stopMusic();
  EXPECT_FALSE(Audio::isMusicPlaying());
}

TEST_F(AudioTest, stopsTheEffectThatIsMeant) {
  int first = Audio::playEffect("sounds/battle_win.ogg"), second = Audio::playEffect("sounds/battle_win.ogg");
  EXPECT_NE(first, second);
  EXPECT_EQ(Mix_Playing(-1), 2);
  Audio::stopEffect(first), Audio::stopEffect(first);
  EXPECT_EQ(Mix_Playing(-1), 1);
  int third = Audio::playEffect("sounds/yx_login.ogg");  // takes over the channel, but not the number
  Audio::stopEffect(first);
  EXPECT_EQ(Mix_Playing(-1), 2);
  Audio::stopEffect(third), Audio::stopAllEffects();
  EXPECT_EQ(Mix_Playing(-1), 0);
}

TEST_F(AudioTest, isSilentWithoutASoundOrADevice) {
  std::string damaged = testing::TempDir() + "damaged.mp3";
  std::ofstream(damaged) << "ID3 no music in here";
  EXPECT_EQ(Audio::playEffect(damaged), 0);
  EXPECT_EQ(Audio::playEffect("sounds/no_such_sound.ogg"), 0);
  Audio::playMusic(damaged);
  EXPECT_FALSE(Audio::isMusicPlaying());
  endRun();
  setenv("SDL_AUDIODRIVER", "none_of_these", 1);
  Audio::playMusic("sounds/BGM_city.ogg"), Audio::pauseMusic(), Audio::resumeMusic();
  EXPECT_FALSE(Audio::isMusicPlaying());
  EXPECT_EQ(Audio::playEffect("sounds/Button.ogg"), 0);
  Audio::stopEffect(1), Audio::stopAllEffects(), Audio::preloadEffect("sounds/Button.ogg");
}

}  // namespace
