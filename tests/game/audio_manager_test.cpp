#include "game/audio_manager.h"

#include <gmock/gmock.h>

#include "game/local_db_manager.h"
#include "game/phone_event.h"
#include "game/recording_phone.h"
#include "platform/core/audio_out.h"
#include "platform/core/clock.h"
#include "platform/core/digest.h"
#include "platform/core/scheduler.h"
#include "support/data_folder.h"
#include "support/silence.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Notes the sounds that are played, by their files, and what else is done to them.
struct RecordingAudio final : AudioOut {
  RecordingAudio() { setCurrent(this); }
  ~RecordingAudio() override { setCurrent(nullptr); }
  void playMusic(const std::string& path, bool) override {
    calls.push_back(path);
    isPlaying = true;
  }
  void pauseMusic() override { calls.push_back("pause"); }
  void resumeMusic() override { calls.push_back("resume"); }
  void stopMusic() override {
    calls.push_back("stop");
    isPlaying = false;
  }
  bool isMusicPlaying() const override { return isPlaying; }
  int playEffect(const std::string& path) override {
    calls.push_back(path);
    return 7;  // the number by which it can be stopped
  }
  void stopEffect(int number) override {
    if (number) calls.push_back("stop " + std::to_string(number));
  }
  std::vector<std::string> takeCalls() { return std::exchange(calls, {}); }

  std::vector<std::string> calls;
  bool isPlaying = false;
};

struct AudioManagerTest : testing::Test, Owner {
  AudioManagerTest() {
    setenv("TZ", "UTC", 1);
    Clock::stepByHand(1'484'222'400);  // 12 January 2017, 12:00
    AudioManager::init();
  }

  void passTime(double seconds) {
    for (double left = seconds; left > 0; left -= 0.1) {
      Clock::step(0.1);
      Scheduler::callDue(0.1);
    }
  }
  bool playVoice(const std::string& id, const std::string& sound, int seconds = 2) {
    return AudioManager::playRecorderSound(id, sound, seconds,
                                           handler(this, [this, id] { endedVoices.push_back(id); }));
  }

  DataFolder folder;
  RecordingAudio audio;
  std::vector<std::string> endedVoices;  // their ids
};

TEST_F(AudioManagerTest, musicGoesOnUntilAnotherPieceIsAskedFor) {
  AudioManager::playSceneMusic();
  AudioManager::playSceneMusic();
  AudioManager::playWorldMusic();
  EXPECT_THAT(audio.takeCalls(), ElementsAre("sounds/BGM_city.ogg", "sounds/BGM_dungeon.ogg"));

  AudioManager::stopAll();
  audio.takeCalls();
  AudioManager::playWorldMusic();
  EXPECT_THAT(audio.takeCalls(), ElementsAre("sounds/BGM_dungeon.ogg")) << "a new state begins its own music";
}

TEST_F(AudioManagerTest, obeysThePlayersSwitches) {
  AudioManager::effectEnable(false);
  AudioManager::musicEnable(false);
  audio.takeCalls();
  AudioManager::playEffect("Button");
  AudioManager::playSceneMusic();
  AudioManager::resumeMusic();
  EXPECT_THAT(audio.takeCalls(), IsEmpty());

  AudioManager::musicEnable(true);
  EXPECT_THAT(audio.takeCalls(), ElementsAre("sounds/BGM_city.ogg"));

  AudioManager::musicEnable(false);
  AudioManager::musicEnable(true);
  EXPECT_THAT(audio.takeCalls(), ElementsAre("pause", "resume"));

  AudioManager::musicEnable(false);
  AudioManager::playWorldMusic();
  AudioManager::musicEnable(true);
  EXPECT_THAT(audio.takeCalls(), ElementsAre("pause", "sounds/BGM_dungeon.ogg"))
      << "the music of the place where the player is by now";

  LocalDBManager::setValueForKey("keySoundEffect", 0, LocalDBManager::GLOBAL);
  folder.restartClient();
  AudioManager::playEffect("Button");
  EXPECT_THAT(audio.takeCalls(), IsEmpty()) << "the stored settings turn sounds off";
}

TEST_F(AudioManagerTest, aSoundOfAScreenThatWasLeftHoldsNoOtherBack) {
  {
    AudioOut::Hush hasLeft(true);
    AudioManager::playEffect("Button");
  }
  EXPECT_THAT(audio.takeCalls(), IsEmpty());
  AudioManager::playEffect("Button");
  AudioManager::playEffect("Button");  // would only make the one before it louder
  EXPECT_THAT(audio.takeCalls(), ElementsAre("sounds/Button.ogg"));
}

TEST_F(AudioManagerTest, anIphoneHasFilesOfItsOwn) {
  RecordingPhone phone(Phone::IOS);
  AudioManager::playMusic("BGM_login");
  AudioManager::playSceneMusic();
  EXPECT_THAT(audio.takeCalls(), ElementsAre("BGM_login.aac", "sounds_ios/BGM_city.aac"));
}

TEST_F(AudioManagerTest, allElseIsSilentWhileAVoiceMessagePlays) {
  AudioManager::playSceneMusic();
  audio.takeCalls();

  EXPECT_TRUE(playVoice("0_7-1", kSilence));
  const std::string file = folder / "chat2017112/chat0_7-1.mp3";
  EXPECT_EQ(Files::readFile(file), base64Decode(kSilence));
  AudioManager::playEffect("Button");
  AudioManager::playWorldMusic();
  EXPECT_THAT(audio.takeCalls(), ElementsAre("pause", file));

  passTime(1.5);
  EXPECT_THAT(endedVoices, IsEmpty());
  passTime(1);
  EXPECT_THAT(endedVoices, ElementsAre("0_7-1"));
  EXPECT_THAT(audio.takeCalls(), ElementsAre("stop 7", "resume"));

  EXPECT_TRUE(playVoice("0_7-1", "", 0)) << "the voice message was kept";
  EXPECT_TRUE(playVoice("b", kSilence));
  EXPECT_THAT(endedVoices, ElementsAre("0_7-1", "0_7-1")) << "one plays at a time";
  EXPECT_FALSE(playVoice("unknown", ""));
  EXPECT_THAT(endedVoices, ElementsAre("0_7-1", "0_7-1", "b"));
}

// The id comes from another player, and names the file.
TEST_F(AudioManagerTest, theIdOfAVoiceMessageLeadsNowhereElse) {
  for (const char* id : {"/../../evil", "", "a/b", "..", "三"}) EXPECT_FALSE(playVoice(id, kSilence)) << id;
  EXPECT_FALSE(playVoice("a", "no base64!"));
  EXPECT_TRUE(std::filesystem::is_empty(folder / ""));
}

TEST_F(AudioManagerTest, onlyTheDaysLastVoiceMessagesAreKept) {
  Files::setPublicPath(folder / "sdcard");  // other apps could replace what lies there
  for (int i = 0; i < 30; ++i) AudioManager::saveRecorderSound(std::to_string(i), kSilence);
  const std::filesystem::directory_iterator kept(folder / "chat2017112");
  EXPECT_EQ(std::distance(begin(kept), end(kept)), 16);
  EXPECT_TRUE(playVoice("29", ""));
  EXPECT_FALSE(playVoice("3", ""));

  Files::createFolder(folder / "sdcard/chat2016131");
  AudioManager::clearAudioCache();
  EXPECT_TRUE(Files::exists(folder / "chat2017112"));
  EXPECT_FALSE(Files::exists(folder / "sdcard/chat2016131"));

  Clock::step(5 * 86400);
  AudioManager::clearAudioCache();
  EXPECT_FALSE(Files::exists(folder / "chat2017112"));
}

TEST_F(AudioManagerTest, recordingsGoToWhoeverAskedLast) {
  std::string heard;
  AudioManager::setRecorderEndCallback(handler(this, [&](const std::string& sound) { heard += "a" + sound; }));
  AudioManager::setRecorderEndCallback(handler(this, [&](const std::string& sound) { heard += "b" + sound; }));

  onPhoneCall("recorderComplete", "1");
  onPhoneCall("recorderComplete");  // without a recording
  EXPECT_EQ(heard, "b1");
}

}  // namespace
