#include "platform/scene/audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <future>
#include <map>
#include <set>
#include <thread>

#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"
#include "platform/scene/sound_maker.h"
#include "platform/scene/worker.h"

namespace {

constexpr int kChannels = 32;  // effects that can be heard at a time
constexpr int kRate = 44100;   // samples a second
constexpr int kMostSpeakers = 8;
constexpr size_t kLongestEffect = 4 << 20;    // bytes of its file
constexpr size_t kRoomForEffects = 48 << 20;  // bytes of all in memory

std::atomic<bool> isSilent = false;  // while the window can't be seen, even if new sounds begin

// Gets what the mixer has put together, piece by piece, before it is heard. The mixer works at a quarter of the
// loudness, so that several sounds have room. Where they would still be too loud together, all become softer for a
// moment.
class Finish {
 public:
  static constexpr int gain = 4;  // times as loud as the mixer
  // A sound that begins or ends in the middle of a wave would be heard as a tick. So a call that begins or ends one is
  // made while a Bend exists: it smooths the beginning of all pieces that the mixer puts out meanwhile, and of the next
  // one. Music goes round, so even its first sample lies in the middle of a wave. Effects begin with a new wave, and need
  // no Bend.
  struct Bend {
    explicit Bend(Finish& finish) : pieces(finish.piecesToBend_) { pieces = 1 << 30; }
    ~Bend() { pieces = 1; }
    std::atomic<int>& pieces;
  };
  bool isBending() const { return piecesToBend_ > 0; }

  void operator()(int16_t* samples, int count, int speakers) {
    constexpr float highestPeak = 30000;
    constexpr float rise = 1 / (0.3f * kRate);  // each sample: what was softened is as loud as before after 0.3 s
    constexpr float fade = 1 / (0.03f * kRate);
    constexpr float gapKept = 0.996f;  // each sample: after 13 ms a tenth is left

    const bool isBent = piecesToBend_ > 0;
    if (isBent) --piecesToBend_;
    const float wantedLoudness = isSilent ? 0 : gain;

    for (int at = 0; at + speakers <= count; at += speakers) {
      loudness_ += std::clamp(wantedLoudness - loudness_, -gain * fade, gain * fade);
      float peak = 1;
      for (int speaker = 0; speaker < speakers; ++speaker) {
        const float sample = samples[at + speaker];
        if (at == 0 && isBent) gap_[speaker] = wave_[speaker] - sample;
        wave_[speaker] = sample + gap_[speaker];
        gap_[speaker] *= gapKept;
        peak = std::max(peak, std::fabs(wave_[speaker] * loudness_));
      }

      // The sample is heard only after the delay: by then all is soft enough for it.
      if (highestPeak / peak <= wantedLimiterFactor_) {
        wantedLimiterFactor_ = highestPeak / peak;
        samplesToHold_ = delay;
      } else if (samplesToHold_ > 0) {
        --samplesToHold_;
      } else {
        wantedLimiterFactor_ = std::min(1.f, wantedLimiterFactor_ + rise);
      }

      limiterFactor_ += std::clamp(wantedLimiterFactor_ - limiterFactor_, -1.f / delay, rise);
      next_ = (next_ + 1) % delay;
      for (int speaker = 0; speaker < speakers; ++speaker) {
        float& delayed = delayed_[next_][speaker];
        samples[at + speaker] = int16_t(delayed * limiterFactor_);
        delayed = wave_[speaker] * loudness_;
      }
    }
  }

 private:
  static constexpr int delay = 256;  // samples: 6 ms
  std::atomic<int> piecesToBend_ = 0;
  float wave_[kMostSpeakers] = {};            // the last sample
  float gap_[kMostSpeakers] = {};             // what is added to the wave, so that it goes on where it was
  float delayed_[delay][kMostSpeakers] = {};  // samples that are heard next, in a ring
  int next_ = 0;                              // place in the ring
  float loudness_ = gain;
  float limiterFactor_ = 1, wantedLimiterFactor_ = 1;  // by which all is made softer; 1: not at all
  int samplesToHold_ = 0;                              // for which the wanted factor stays low
};

// Opens two speakers, for pieces of 1024 samples: they last 23 ms. Returns why there is no sound, or nothing.
std::string openDevice() {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return SDL_GetError();
  if (Mix_OpenAudio(kRate, AUDIO_S16SYS, 2, 1024) == 0) return "";
  std::string reason = Mix_GetError();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
  return reason;
}

// What openDevice() returns on another thread. Valid until it is taken.
std::future<std::string> opening;

// A desktop's sound server may hang, or have no device yet. SDL waits for it without an end, so another thread does.
std::string openDeviceInTime() {
  std::chrono::seconds longestWait(0);
  if (!opening.valid()) {
    std::packaged_task<std::string()> task([] {
      std::string reason = openDevice();
      SDL_TLSCleanup();  // frees what SDL has kept for this thread
      return reason;
    });
    opening = task.get_future();
    std::thread(std::move(task)).detach();
    longestWait = std::chrono::seconds(5);
  }
  const bool isDone = opening.wait_for(longestWait) == std::future_status::ready;
  return isDone ? opening.get() : "声音服务没有回应";
}

struct State {
  bool isOpen = false;
  int speakers = 2;
  Finish finish;
  Mix_Music* music = nullptr;
  std::string composedMusic;  // what `music` reads from, when it has no file
  std::string awaitedMusic;   // path of the music that is being composed
  bool isPaused = false;
  std::map<std::string, Mix_Chunk*> effects;  // by path
  size_t effectBytes = 0;
  int effectIds[kChannels] = {};  // of what each channel played last
  int lastEffectId = 0;

  State() {
    // On Android SDL prefers a driver that is silent for good once headphones have come or gone.
    if (runsOn(Phone::ANDROID)) SDL_SetHint(SDL_HINT_AUDIODRIVER, "openslES,android");
    // An iPhone that is switched to silence is silent in the game, too, and the player's own music goes on.
    SDL_SetHint(SDL_HINT_AUDIO_CATEGORY, "AVAudioSessionCategoryAmbient");
    open();
  }

  void open() {
    const std::string reason = runsOnPhone() ? openDevice() : openDeviceInTime();
    isOpen = reason.empty();
    if (!isOpen) {
      logger::warn("没有声音设备：{}", reason);
      return;
    }

    Mix_AllocateChannels(kChannels);
    Mix_Volume(-1, MIX_MAX_VOLUME / Finish::gain);
    Mix_VolumeMusic(MIX_MAX_VOLUME / Finish::gain);
    Mix_QuerySpec(nullptr, nullptr, &speakers);
    speakers = std::clamp(speakers, 1, kMostSpeakers);
    Mix_SetPostMix(
        [](void* self, uint8_t* samples, int bytes) {
          auto& state = *static_cast<State*>(self);
          state.finish(reinterpret_cast<int16_t*>(samples), bytes / 2, state.speakers);
        },
        this);
  }

  ~State() {
    if (!isOpen) return;
    {
      Finish::Bend bend(finish);
      if (music) Mix_FreeMusic(music);
      Mix_HaltChannel(-1);
    }
    constexpr int longestWait = 500;  // ms; a device that was unplugged may ask for no further piece
    for (int ms = 0; finish.isBending() && ms < longestWait; ++ms) SDL_Delay(1);
    for (auto& [path, effect] : effects) Mix_FreeChunk(effect);
    Mix_SetPostMix(nullptr, nullptr);  // the mixer would call it as soon as it is opened again
    // A desktop's sound server may have suspended the device, or hang. Closing would wait for it, perhaps for ever. So
    // the device stays open until the client ends, and one that only starts anew goes on with it.
    if (!runsOnPhone() && finish.isBending()) return;
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }

  void stopMusic() {
    awaitedMusic.clear();
    Finish::Bend bend(finish);
    if (music) Mix_FreeMusic(std::exchange(music, nullptr));
  }

  Mix_Chunk* effect(const std::string& path) {
    auto found = effects.find(path);
    if (found != effects.end()) return found->second;
    if (effectBytes > kRoomForEffects) forgetSilentEffects();
    Mix_Chunk* loaded = loadEffect(path);
    if (loaded) {
      effects[path] = loaded;
      effectBytes += loaded->alen;
    }
    return loaded;
  }
  Mix_Chunk* loadEffect(const std::string& path);
  void startMusic(Mix_Music* loaded, bool loop);

  void forgetSilentEffects() {  // those that aren't heard now
    std::set<Mix_Chunk*> heard;
    for (int channel = 0; channel < kChannels; ++channel)
      if (Mix_Playing(channel)) heard.insert(Mix_GetChunk(channel));
    std::erase_if(effects, [&](auto& entry) {
      Mix_Chunk* effect = entry.second;
      if (heard.contains(effect)) return false;
      effectBytes -= effect->alen;
      Mix_FreeChunk(effect);
      return true;
    });
  }
};
UntilRestart<State> state;

std::string compose(const std::string& path) { return composeSound(std::filesystem::path(path).stem().string()); }
SDL_RWops* readerOf(const std::string& bytes) { return SDL_RWFromConstMem(bytes.data(), int(bytes.size())); }

// Closes the file itself: the mixer forgets to close some of those that it can't read.
Mix_Chunk* readEffect(SDL_RWops* file) {
  Mix_Chunk* effect = file ? Mix_LoadWAV_RW(file, 0) : nullptr;
  if (file) SDL_RWclose(file);
  return effect;
}

Mix_Chunk* State::loadEffect(const std::string& path) {
  if (std::string file = Files::find(path); !file.empty()) {
    std::error_code none;
    if (std::filesystem::file_size(file, none) > kLongestEffect) {
      logger::warn("音效文件太大：{}", file);
    } else if (Mix_Chunk* effect = readEffect(SDL_RWFromFile(file.c_str(), "rb"))) {
      return effect;
    } else {
      logger::warn("音效文件无法读取：{}（{}）", file, Mix_GetError());
    }
  }
  const std::string composedEffect = compose(path);
  return composedEffect.empty() ? nullptr : readEffect(readerOf(composedEffect));
}

}  // namespace

void State::startMusic(Mix_Music* loaded, bool loop) {
  music = loaded;
  if (!music) return;
  Finish::Bend bend(finish);
  Mix_PlayMusic(music, loop ? -1 : 0);
  if (isPaused) Mix_PauseMusic();
}

void Audio::playMusic(const std::string& path, bool loop) {
  if (!state->isOpen && opening.valid()) state->open();  // the sound server may have answered by now
  if (!state->isOpen) return;
  state->stopMusic();
  state->isPaused = false;

  if (std::string file = Files::find(path); !file.empty()) {
    state->startMusic(Mix_LoadMUS(file.c_str()), loop);
    if (state->music) return;
    logger::warn("音乐文件无法读取：{}（{}）", file, Mix_GetError());
  }

  state->awaitedMusic = path;
  auto composed = std::make_shared<std::string>();
  auto work = [composed, path] {
    *composed = compose(path);
    return int64_t(composed->size());  // bytes that wait in memory
  };

  auto takeUp = [composed, path, loop](int64_t& /*bytes*/) {
    if (state->awaitedMusic != path) return true;  // it was stopped, or other music was wanted meanwhile
    state->awaitedMusic.clear();
    state->composedMusic = std::move(*composed);
    constexpr int closesReader = 1;
    if (!state->composedMusic.empty())
      state->startMusic(Mix_LoadMUS_RW(readerOf(state->composedMusic), closesReader), loop);
    return true;  // nothing is left for the next frame
  };
  Worker::add(work, takeUp);
}

void Audio::pauseMusic() {
  if (!state->isOpen) return;
  state->isPaused = true;
  Finish::Bend bend(state->finish);
  Mix_PauseMusic();
}

void Audio::resumeMusic() {
  if (!state->isOpen) return;
  state->isPaused = false;
  Finish::Bend bend(state->finish);
  Mix_ResumeMusic();
}

void Audio::stopMusic() { state->stopMusic(); }
bool Audio::isMusicPlaying() const { return state->isOpen && (Mix_PlayingMusic() || !state->awaitedMusic.empty()); }

int Audio::playEffect(const std::string& path) {
  Mix_Chunk* effect = state->isOpen ? state->effect(path) : nullptr;
  int channel = effect ? Mix_PlayChannel(-1, effect, 0) : -1;
  if (channel < 0) return 0;
  ++state->lastEffectId;
  state->effectIds[channel] = state->lastEffectId;
  return state->lastEffectId;
}

void Audio::stopEffect(int id) {
  Finish::Bend bend(state->finish);
  for (int channel = 0; id > 0 && channel < kChannels; ++channel)
    if (state->effectIds[channel] == id) Mix_HaltChannel(channel);
}

void Audio::stopAllEffects() {
  Finish::Bend bend(state->finish);
  if (state->isOpen) Mix_HaltChannel(-1);
}

void Audio::preloadEffect(const std::string& path) {
  if (state->isOpen) state->effect(path);
}

void Audio::setSilent(bool on) { isSilent = on; }
