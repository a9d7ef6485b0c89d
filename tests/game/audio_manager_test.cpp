#include "game/audio_manager.h"

#include <gmock/gmock.h>

#include "game/local_db_manager.h"
#include "game/phone_event.h"
#include "platform/core/audio_out.h"
#include "platform/core/clock.h"
#include "platform/core/digest.h"
#include "platform/core/scheduler.h"
#include "recording_phone.h"
#include "support/data_folder.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct RecordingAudio final : AudioOut {
  RecordingAudio() { setCurrent(this); }
  ~RecordingAudio() override { setCurrent(nullptr); }
  void playMusic(const std::string& path, bool) override {
    say(path);
    isPlaying = true;
  }
  void pauseMusic() override { say("pause"); }
  void resumeMusic() override { say("resume"); }
  void stopMusic() override {
    say("stop");
    isPlaying = false;
  }
  bool isMusicPlaying() const override { return isPlaying; }
  int playEffect(const std::string& path) override {
    say(path);
    return 7;
  }
  void stopEffect(int id) override {
    if (id) say("stop " + std::to_string(id));
  }
  void say(const std::string& what) { heard.push_back(what); }
  std::vector<std::string> take() { return std::exchange(heard, {}); }

  std::vector<std::string> heard;
  bool isPlaying = false;
};

// A moment of silence, as MP3 in base64.
const std::string kRecording = "/+MYxAAA" + std::string(88, 'A');

struct AudioManagerTest : testing::Test, Owner {
  AudioManagerTest() {
    setenv("TZ", "UTC", 1);
    Clock::stepByHand(1'484'222'400);  // 12 January 2017, 12:00
    AudioManager::init();
  }
  void wait(double seconds) {
    for (double left = seconds; left > 0; left -= 0.1) {
      Clock::step(0.1);
      Scheduler::callDue(0.1);
    }
  }
  bool playVoice(const std::string& id, const std::string& sound, int seconds = 2) {
    return AudioManager::playRecorderSound(id, sound, seconds, handler(this, [this, id] { ended += id; }));
  }

  DataFolder data;
  RecordingAudio audio;
  std::string ended;
};

TEST_F(AudioManagerTest, musicGoesOnUntilAnotherPieceIsAskedFor) {
  AudioManager::playSceneMusic();
  AudioManager::playSceneMusic();
  AudioManager::playWorldMusic();
  EXPECT_THAT(audio.take(), ElementsAre("sounds/BGM_city.ogg", "sounds/BGM_dungeon.ogg"));
  AudioManager::stopAll();
  audio.take();
  AudioManager::playWorldMusic();
  EXPECT_THAT(audio.take(), ElementsAre("sounds/BGM_dungeon.ogg")) << "a new state begins its own music";
}

TEST_F(AudioManagerTest, obeysThePlayersSwitches) {
  AudioManager::effectEnable(false);
  AudioManager::playEffect("Button");
  AudioManager::musicEnable(false);
  audio.take();
  AudioManager::playSceneMusic();
  AudioManager::resumeMusic();
  EXPECT_THAT(audio.take(), IsEmpty());
  AudioManager::musicEnable(true);
  EXPECT_THAT(audio.take(), ElementsAre("sounds/BGM_city.ogg"));
  AudioManager::musicEnable(false);
  AudioManager::musicEnable(true);
  EXPECT_THAT(audio.take(), ElementsAre("pause", "resume"));
  AudioManager::musicEnable(false);
  AudioManager::playWorldMusic();
  AudioManager::musicEnable(true);
  EXPECT_THAT(audio.take(), ElementsAre("pause", "sounds/BGM_dungeon.ogg"))
      << "the music of the place where the player is by now";

  LocalDBManager::setValueForKey("keySoundEffect", 0, LocalDBManager::GLOBAL);
  resetServices();
  Files::setWritablePath(data / "");
  AudioManager::playEffect("Button");
  EXPECT_THAT(audio.take(), IsEmpty()) << "the stored settings turn sounds off";
}

TEST_F(AudioManagerTest, whatALeftScreenPlaysHoldsNothingBack) {
  {
    AudioOut::Hush left(true);
    AudioManager::playEffect("Button");
  }
  AudioManager::playEffect("Button");
  AudioManager::playEffect("Button");
  EXPECT_THAT(audio.take(), ElementsAre("sounds/Button.ogg"));
}

TEST_F(AudioManagerTest, anIphoneHasFilesOfItsOwn) {
  RecordingPhone phone(Phone::IOS);
  AudioManager::playMusic("BGM_login");
  AudioManager::playSceneMusic();
  EXPECT_THAT(audio.take(), ElementsAre("BGM_login.aac", "sounds_ios/BGM_city.aac"));
}

TEST_F(AudioManagerTest, allElseIsSilentWhileAVoiceMessagePlays) {
  AudioManager::playSceneMusic();
  audio.take();
  EXPECT_TRUE(playVoice("0_7-1", kRecording));
  std::string file = data / "chat2017112/chat0_7-1.mp3";
  EXPECT_EQ(Files::readFile(file), base64Decode(kRecording));
  AudioManager::playEffect("Button");
  AudioManager::playWorldMusic();
  EXPECT_THAT(audio.take(), ElementsAre("pause", file));
  wait(1.5);
  EXPECT_EQ(ended, "");
  wait(1);
  EXPECT_EQ(ended, "0_7-1");
  EXPECT_THAT(audio.take(), ElementsAre("stop 7", "resume"));

  EXPECT_TRUE(playVoice("0_7-1", "", 0)) << "the voice message was kept";
  EXPECT_TRUE(playVoice("b", kRecording));
  EXPECT_EQ(ended, "0_7-10_7-1") << "one at a time";
  EXPECT_FALSE(playVoice("unknown", ""));
  EXPECT_EQ(ended, "0_7-10_7-1b");
}

TEST_F(AudioManagerTest, theIdOfAVoiceMessageLeadsNowhereElse) {
  for (const char* id : {"/../../evil", "", "a/b", "..", "三"}) EXPECT_FALSE(playVoice(id, kRecording)) << id;
  EXPECT_FALSE(playVoice("a", "no base64!"));
  EXPECT_TRUE(std::filesystem::is_empty(data / ""));
}

TEST_F(AudioManagerTest, onlyTheDaysLastVoiceMessagesAreKept) {
  Files::setPublicPath(data / "sdcard");  // where another app would replace them
  for (int i = 0; i < 30; ++i) AudioManager::saveRecorderSound(std::to_string(i), kRecording);
  const std::filesystem::directory_iterator kept(data / "chat2017112");
  EXPECT_EQ(std::distance(begin(kept), end(kept)), 16);
  EXPECT_TRUE(playVoice("29", ""));
  EXPECT_FALSE(playVoice("3", ""));
  Files::createFolder(data / "sdcard/chat2016131");
  AudioManager::clearAudioCache();
  EXPECT_TRUE(Files::exists(data / "chat2017112"));
  EXPECT_FALSE(Files::exists(data / "sdcard/chat2016131"));
  Clock::step(5 * 86400);
  AudioManager::clearAudioCache();
  EXPECT_FALSE(Files::exists(data / "chat2017112"));
}

TEST_F(AudioManagerTest, recordingsGoToWhoeverAskedLast) {
  std::string heard;
  AudioManager::setRecorderEndCallback(handler(this, [&](const std::string& sound) { heard += "a" + sound; }));
  AudioManager::setRecorderEndCallback(handler(this, [&](const std::string& sound) { heard += "b" + sound; }));
  onPhoneCall("recorderComplete", "1");
  onPhoneCall("recorderComplete");
  EXPECT_EQ(heard, "b1");
}

}  // namespace
