#include "game/audio_manager.h"

#include <fmt/chrono.h>

#include <filesystem>

#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/phone_event.h"
#include "platform/core/audio_out.h"
#include "platform/core/clock.h"
#include "platform/core/digest.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/mp3.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"

namespace fs = std::filesystem;

namespace {

std::string soundPath(const std::string& name) {
  if (!runsOn(Phone::IOS)) return "sounds/" + name + ".ogg";
  return (name == "BGM_login" ? "" : "sounds_ios/") + name + ".aac";  // BGM_login plays before the rest is unpacked
}

std::string dayFolder(int64_t time) {
  std::tm date = fmt::localtime(std::time_t(time));
  return fmt::format("{}chat{}{}{}/", Files::writablePath(), date.tm_year + 1900, date.tm_mon + 1, date.tm_mday);
}

// Empty for an id that no client of ours has made: it comes from another player, and names a file.
std::string voiceFile(std::string_view chatId) {
  auto isPlain = [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; };
  if (chatId.empty() || !std::ranges::all_of(chatId, isPlain)) return {};
  return fmt::format("{}chat{}.mp3", dayFolder(Clock::now()), chatId);
}

std::vector<fs::path> pathsIn(const fs::path& folder) {
  std::error_code ignored;
  std::vector<fs::path> paths;
  for (const auto& entry : fs::directory_iterator(folder, ignored)) paths.push_back(entry.path());
  return paths;
}

bool isDayFolder(std::string_view name) {
  constexpr std::string_view chat = "chat";
  return name.starts_with(chat) && name.find_first_not_of("0123456789", chat.size()) == name.npos;
}

// Every voice message is saved, whether the player hears it or not. The server can be asked again for what is dropped
// here.
void dropOldVoices() {
  std::error_code ignored;
  std::multimap<fs::file_time_type, fs::path> byAge;
  for (const fs::path& path : pathsIn(dayFolder(Clock::now()))) byAge.emplace(fs::last_write_time(path, ignored), path);

  while (byAge.size() > AudioManager::mostVoiceMessages) {
    Files::remove(byAge.begin()->second.string());
    byAge.erase(byAge.begin());
  }
}

// Empty when the data is no recording.
std::string soundOf(std::string_view data) { return soundOfMp3(data, AudioManager::longestVoiceMessage()); }

bool isOn(const char* setting) { return LocalDBManager::getValueForKey(setting, LocalDBManager::GLOBAL) != "0"; }

struct State : Owner {
  bool isMusicOn = isOn("BackGroundMusic");
  bool areEffectsOn = isOn("keySoundEffect");
  std::string musicName;  // the piece that was asked for last
  // The piece that plays or is paused. It is an earlier one if the music has been off since.
  std::string startedMusic;
  std::map<std::string, double> effectTimes;  // when each effect began last

  bool isVoicePlaying = false;
  int voiceEffect = 0;  // the voice message's number among the effects of AudioOut
  Handler<void()> onVoiceStop;
  Handler<void(const std::string&)> onRecorded;  // gets what the player has recorded

  State() {
    MsgCenter::addEventListener(AppEvent::PHONE_ENTER_FOREGROUND, handler(&AudioManager::resumeMusic));
    MsgCenter::addEventListener(AppEvent::PHONE_RECORDER_COMPLETE, handler(this, &State::onRecorderComplete));
  }

  void onRecorderComplete(const std::string& data) {
    if (data.empty()) return logger::info("~~~~~~~~~没有录音数据~~~~~~~~~~~~~~~");
    onRecorded(data);
  }

  void startMusic() {
    startedMusic = musicName;
    AudioOut::current().playMusic(soundPath(musicName));
  }

  void endVoice() { stopVoice(MUSIC); }
  enum Next { MUSIC, SILENCE };
  void stopVoice(Next next) {
    TimerManager::remove(handler(this, &State::endVoice));
    isVoicePlaying = false;
    AudioOut::current().stopEffect(voiceEffect);
    voiceEffect = 0;

    if (next == MUSIC) AudioManager::resumeMusic();
    const Handler<void()> onStop = std::exchange(onVoiceStop, {});
    onStop();
  }
};
UntilRestart<State> state;

}  // namespace

void AudioManager::init() { *state; }  // builds it, so that it listens to the phone

// ---- music and effects

void AudioManager::musicEnable(bool on) {
  if (!on) pauseMusic();  // first: music that is off can't be paused
  state->isMusicOn = on;
  if (on) resumeMusic();
}

void AudioManager::effectEnable(bool on) { state->areEffectsOn = on; }

// Music that is asked for during a voice message never plays: afterwards the music from before the message goes on.
void AudioManager::playMusic(const std::string& name) {
  if (state->isVoicePlaying || name == state->musicName) return;
  state->musicName = name;
  if (state->isMusicOn) state->startMusic();
}

void AudioManager::pauseMusic() {
  if (state->isMusicOn) AudioOut::current().pauseMusic();
}

void AudioManager::resumeMusic() {
  if (!state->isMusicOn || state->isVoicePlaying) return;
  bool goesOn = state->startedMusic == state->musicName && AudioOut::current().isMusicPlaying();
  if (goesOn || state->musicName.empty()) {
    AudioOut::current().resumeMusic();
  } else {
    state->startMusic();
  }
}

void AudioManager::playEffect(const std::string& name) {
  // If the same sound came sooner, it would only make the first one louder. Things that are won show 0.05 s apart.
  constexpr double apart = 0.04;  // s
  if (!state->areEffectsOn || state->isVoicePlaying || AudioOut::Hush::isOn()) return;
  auto last = state->effectTimes.find(name);
  if (last != state->effectTimes.end() && Clock::seconds() - last->second < apart) return;

  state->effectTimes[name] = Clock::seconds();
  AudioOut::current().playEffect(soundPath(name));
}

void AudioManager::preloadEffect(const std::string& name) { AudioOut::current().preloadEffect(soundPath(name)); }

void AudioManager::stopAll() {
  state->stopVoice(State::SILENCE);
  AudioOut::current().stopAllEffects();
  AudioOut::current().stopMusic();
  state->musicName.clear();  // the next state may want the same piece
}

// ---- voice messages

// Twice what the recorder is asked for: it may stop late.
int AudioManager::longestVoiceMessage() { return std::max(1, 2 * GameConfig::build().maxRecorderTime); }

bool AudioManager::playRecorderSound(std::string_view chatId, std::string_view data, int seconds,
                                     const Handler<void()>& onStop) {
  const bool isKept = saveRecorderSound(chatId, data);
  state->stopVoice(isKept ? State::SILENCE : State::MUSIC);
  if (!isKept) return false;

  state->isVoicePlaying = true;
  state->onVoiceStop = onStop;
  pauseMusic();
  state->voiceEffect = AudioOut::current().playEffect(voiceFile(chatId));
  TimerManager::addOnce(std::clamp(seconds, 1, longestVoiceMessage()) * 1000, handler(&*state, &State::endVoice));
  return true;
}

bool AudioManager::saveRecorderSound(std::string_view chatId, std::string_view data) {
  const std::string file = voiceFile(chatId);
  const bool isKept = !soundOf(Files::readFile(file)).empty();
  if (isKept) return true;

  const std::string sound = soundOf(base64Decode(data));
  if (file.empty() || sound.empty() || !Files::writeFile(file, sound)) return false;
  dropOldVoices();
  return true;
}

void AudioManager::stopRecorderSound() { state->stopVoice(State::MUSIC); }

void AudioManager::clearAudioCache() {
  const fs::path today = fs::path(dayFolder(Clock::now())).parent_path();
  // Earlier clients kept them in publicPath.
  for (const std::string& folder : {Files::writablePath(), Files::publicPath()}) {
    for (const fs::path& path : pathsIn(folder))
      if (isDayFolder(path.filename().string()) && path != today) Files::remove(path.string());
  }
}

void AudioManager::hushForRecorder() {
  state->stopVoice(State::SILENCE);
  pauseMusic();
}

void AudioManager::setRecorderEndCallback(const Handler<void(const std::string&)>& callback) {
  state->onRecorded = callback;
}
