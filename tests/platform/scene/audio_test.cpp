#include "platform/scene/audio.h"

#include <SDL2/SDL_mixer.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "platform/core/per_run.h"
#include "platform/scene/director.h"
#include "platform/scene/texture.h"
#include "platform/scene/worker.h"

namespace {

class AudioTest : public testing::Test {
 protected:
  void SetUp() override { setenv("SDL_AUDIODRIVER", "dummy", 1); }
  void TearDown() override { endRun(); }
  Audio audio;
};

TEST_F(AudioTest, playsOnePieceOfMusicAtATime) {
  EXPECT_FALSE(audio.isMusicPlaying());
  audio.playMusic("sounds/BGM_city.ogg");
  EXPECT_TRUE(audio.isMusicPlaying());  // it plays, or will in a moment
  audio.pauseMusic();
  Worker::finish();
  EXPECT_TRUE(Mix_PausedMusic());
  audio.resumeMusic();
  EXPECT_TRUE(audio.isMusicPlaying());
  audio.playMusic("sounds/no_such_music.ogg");
  Worker::finish();
  EXPECT_FALSE(audio.isMusicPlaying());
  audio.playMusic("sounds/BGM_login.ogg"), audio.stopMusic();
  Worker::finish();
  EXPECT_FALSE(audio.isMusicPlaying());
}

TEST_F(AudioTest, musicSurvivesALostGraphicsContext) {
  ASSERT_EQ(Director::open("test", 64, 64), "");
  audio.playMusic("sounds/BGM_city.ogg");
  Texture::renewAll();
  Worker::finish();
  EXPECT_TRUE(Mix_PlayingMusic());
  EXPECT_TRUE(audio.isMusicPlaying());
  Director::close();
}

TEST_F(AudioTest, stopsTheEffectThatIsMeant) {
  int first = audio.playEffect("sounds/battle_win.ogg"), second = audio.playEffect("sounds/battle_win.ogg");
  EXPECT_NE(first, second);
  EXPECT_EQ(Mix_Playing(-1), 2);
  audio.stopEffect(first), audio.stopEffect(first);
  EXPECT_EQ(Mix_Playing(-1), 1);
  int third = audio.playEffect("sounds/yx_login.ogg");  // takes over the first one's channel, but not its number
  audio.stopEffect(first);
  EXPECT_EQ(Mix_Playing(-1), 2);
  audio.stopEffect(third), audio.stopAllEffects();
  EXPECT_EQ(Mix_Playing(-1), 0);
}

TEST_F(AudioTest, isSilentWithoutASoundOrADevice) {
  std::string damaged = testing::TempDir() + "damaged.mp3";
  std::ofstream(damaged) << "ID3 no music in here";
  EXPECT_EQ(audio.playEffect(damaged), 0);
  EXPECT_EQ(audio.playEffect("sounds/no_such_sound.ogg"), 0);
  audio.playMusic(damaged);
  Worker::finish();
  EXPECT_FALSE(audio.isMusicPlaying());
  endRun();
  setenv("SDL_AUDIODRIVER", "none_of_these", 1);
  audio.playMusic("sounds/BGM_city.ogg"), audio.pauseMusic(), audio.resumeMusic();
  EXPECT_FALSE(audio.isMusicPlaying());
  EXPECT_EQ(audio.playEffect("sounds/Button.ogg"), 0);
  audio.stopEffect(1), audio.stopAllEffects(), audio.preloadEffect("sounds/Button.ogg");
}

}  // namespace
