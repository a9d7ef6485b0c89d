#include "platform/scene/audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"
#include "platform/scene/texture.h"
#include "platform/scene/worker.h"

namespace {

constexpr int kAllChannels = -1;  // of the mixer

class AudioTest : public testing::Test {
 protected:
  void SetUp() override { setenv("SDL_AUDIODRIVER", "dummy", 1); }
  void TearDown() override { resetServices(); }

  Audio audio_;
};

TEST_F(AudioTest, playsOnePieceOfMusicAtATime) {
  EXPECT_FALSE(audio_.isMusicPlaying());
  audio_.playMusic("sounds/BGM_city.ogg");
  EXPECT_TRUE(audio_.isMusicPlaying()) << "it plays, or will in a moment";

  audio_.pauseMusic();
  Worker::finish();
  EXPECT_TRUE(Mix_PausedMusic());
  audio_.resumeMusic();
  EXPECT_TRUE(audio_.isMusicPlaying());

  audio_.playMusic("sounds/no_such_music.ogg");
  Worker::finish();
  EXPECT_FALSE(audio_.isMusicPlaying());

  audio_.playMusic("sounds/BGM_login.ogg");
  audio_.stopMusic();
  Worker::finish();
  EXPECT_FALSE(audio_.isMusicPlaying());
}

TEST_F(AudioTest, musicSurvivesALostGraphicsContext) {
  ASSERT_EQ(Director::open("test", 64, 64), "");
  audio_.playMusic("sounds/BGM_city.ogg");
  Texture::renewAll();
  Worker::finish();
  EXPECT_TRUE(Mix_PlayingMusic());
  EXPECT_TRUE(audio_.isMusicPlaying());
  Director::close();
}

// After an update the next run opens the device anew. If the mixer still had a function of the last run to call, the
// client would crash.
TEST_F(AudioTest, leavesTheMixerNothingToCall) {
  audio_.playEffect("sounds/yx_login.ogg");
  resetServices();

  ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_AUDIO), 0);
  ASSERT_EQ(Mix_OpenAudio(44'100, AUDIO_S16SYS, 2, 1024), 0);
  SDL_Delay(60);  // meanwhile the mixer's thread asks for sound
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

TEST_F(AudioTest, stopsTheEffectThatIsMeant) {
  const int first = audio_.playEffect("sounds/battle_win.ogg");
  const int second = audio_.playEffect("sounds/battle_win.ogg");
  EXPECT_NE(first, second);
  EXPECT_EQ(Mix_Playing(kAllChannels), 2);

  audio_.stopEffect(first);
  audio_.stopEffect(first);
  EXPECT_EQ(Mix_Playing(kAllChannels), 1);

  const int third = audio_.playEffect("sounds/yx_login.ogg");  // takes over the first one's channel, but not its number
  audio_.stopEffect(first);
  EXPECT_EQ(Mix_Playing(kAllChannels), 2);

  audio_.stopEffect(third);
  audio_.stopAllEffects();
  EXPECT_EQ(Mix_Playing(kAllChannels), 0);
}

// What comes out of the mixer. It goes to a file, as fast as the mixer can play.
class HeardTest : public AudioTest {
 protected:
  void SetUp() override {
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file_.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
  }
  void listen(double seconds) {
    constexpr int samplesPerSecond = 44100, bytesPerSample = 4;  // with both sides
    const auto enough = bytesHeard() + uintmax_t(seconds * samplesPerSecond) * bytesPerSample;
    while (bytesHeard() < enough) SDL_Delay(2);
  }
  uintmax_t bytesHeard() const {
    std::error_code error;
    const auto size = std::filesystem::file_size(file_, error);
    return error ? 0 : size;
  }
  // Ends the sound and returns all of it. The samples of the left and the right side take turns.
  std::vector<int16_t> stopAndRead() {
    resetServices();  // closes the file
    std::vector<int16_t> samples(bytesHeard() / 2);
    std::ifstream in(file_, std::ios::binary);
    in.read(reinterpret_cast<char*>(samples.data()), std::streamsize(bytesHeard()));
    return samples;
  }

  const std::string file_ = testing::TempDir() + "heard.raw";
};

TEST_F(HeardTest, manySoundsTogetherAreNotCut) {
  const std::string names[] = {"battle_start", "battle_win", "battle_qihit", "zhuchengshengji", "battle_daohit"};
  for (const std::string& name : names) audio_.preloadEffect("sounds/" + name + ".ogg");  // so that all begin at once
  for (const std::string& name : names) audio_.playEffect("sounds/" + name + ".ogg");
  listen(1);

  const auto samples = stopAndRead();
  EXPECT_GT(std::ranges::max(samples), 20000);
  auto isAtLimit = [](int16_t sample) { return std::abs(sample) > 29950; };  // the client lets none beyond 30000
  EXPECT_LT(std::ranges::count_if(samples, isAtLimit), 50) << "waves have flat tops";
}

// A large step from one sample to the next is heard as a tick.
TEST_F(HeardTest, musicBeginsAndEndsWithoutATick) {
  audio_.playMusic("sounds/BGM_city.ogg");
  Worker::finish();
  listen(0.5);
  for (const char* next : {"BGM_login", "battle_fb01", "BGM_dungeon", "BGM_city"}) {
    audio_.playMusic(std::string("sounds/") + next + ".ogg");
    Worker::finish();
    listen(0.37);
    audio_.pauseMusic();
    listen(0.05);
    audio_.resumeMusic();
    listen(0.13);
  }

  audio_.setSilent(true);
  listen(0.3);
  const auto silenceBegin = long(bytesHeard() / 2);  // counted in samples
  listen(0.3);
  audio_.setSilent(false);
  listen(0.1);  // the device closes while the music plays

  const auto samples = stopAndRead();
  int largestStep = 0;
  for (size_t i = 2; i < samples.size(); ++i)
    largestStep = std::max(largestStep, std::abs(samples[i] - samples[i - 2]));
  EXPECT_LT(largestStep, 3000) << "the music's own steps reach 2600, ticks begin at 3100";
  EXPECT_GT(std::ranges::max(samples), 3000);
  const auto silence = samples.begin() + silenceBegin;
  EXPECT_TRUE(std::all_of(silence, silence + 20000, [](int16_t sample) { return sample == 0; }));
}

TEST_F(AudioTest, whatAScreenStillShowsAfterThePlayerHasLeftItIsNotHeard) {
  auto scene = std::make_shared<Node>();
  Node& screen = scene->add<Node>();
  Director::runScene(scene);
  for (bool hasLeft : {false, true}) {
    std::optional<bool> isHushed;
    screen.setVisible(!hasLeft);
    screen.add<Node>().run(act::after(0.1f, handler([&] { isHushed = AudioOut::Hush::isOn(); })));
    for (int i = 0; i < 2; ++i) Director::undrawnFrame(0.1);
    EXPECT_EQ(isHushed, hasLeft);
  }
  Director::runScene(nullptr);
}

TEST_F(AudioTest, isSilentWithoutASoundOrADevice) {
  const std::string damaged = testing::TempDir() + "damaged.mp3";
  std::ofstream(damaged) << "ID3 no music in here";
  EXPECT_EQ(audio_.playEffect(damaged), 0);
  EXPECT_EQ(audio_.playEffect("sounds/no_such_sound.ogg"), 0);
  audio_.playMusic(damaged);
  Worker::finish();
  EXPECT_FALSE(audio_.isMusicPlaying());

  resetServices();
  setenv("SDL_AUDIODRIVER", "none_of_these", 1);
  audio_.playMusic("sounds/BGM_city.ogg");
  audio_.pauseMusic();
  audio_.resumeMusic();
  EXPECT_FALSE(audio_.isMusicPlaying());
  EXPECT_EQ(audio_.playEffect("sounds/Button.ogg"), 0);
  audio_.stopEffect(1);
  audio_.stopAllEffects();
  audio_.preloadEffect("sounds/Button.ogg");
}

// The window stays open while the client starts anew, as after an update.
TEST_F(AudioTest, restartsWithoutADeviceLeaveTheWindowItsEvents) {
  ASSERT_EQ(Director::open("test", 64, 64), "");
  setenv("SDL_AUDIODRIVER", "none_of_these", 1);
  for (int restart = 0; restart < 3; ++restart) {
    audio_.playEffect("sounds/Button.ogg");
    resetServices();
  }
  SDL_Event click{.type = SDL_MOUSEBUTTONDOWN};
  EXPECT_EQ(SDL_PushEvent(&click), 1) << SDL_GetError();
  Director::close();
}

// A socket that nobody answers stands for the server.
TEST_F(AudioTest, theGameBeginsInSilenceWhileTheSoundServerHangs) {
  sockaddr_un address{AF_UNIX, {}};
  const std::string path = testing::TempDir() + "server";
  path.copy(address.sun_path, sizeof address.sun_path - 1);
  const int server = socket(AF_UNIX, SOCK_STREAM, 0);
  ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
  ASSERT_EQ(listen(server, 1), 0);
  setenv("PULSE_SERVER", ("unix:" + path).c_str(), 1);
  setenv("PULSE_COOKIE", (testing::TempDir() + "cookie").c_str(), 1);
  setenv("SDL_AUDIODRIVER", "pulseaudio,dummy", 1);
  audio_.playMusic("sounds/BGM_city.ogg");
  EXPECT_FALSE(audio_.isMusicPlaying());

  close(server);
  auto isPlaying = [&] {
    audio_.playMusic("sounds/BGM_city.ogg");
    return audio_.isMusicPlaying();
  };
  for (int tries = 0; !isPlaying() && tries < 1000; ++tries) SDL_Delay(5);
  EXPECT_TRUE(audio_.isMusicPlaying()) << "the device has come late";
}

}  // namespace
