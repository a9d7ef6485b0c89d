// Where sounds go: to the window's audio or, in a client without a window, nowhere. A sound is a file's name or path.
// Without a device everything is silent; so is a name without a file, unless scene/sound_maker.h makes its sound.
#pragma once
#include <string>
#include <utility>

class AudioOut {
 public:
  // While a Hush that is on exists, no sound effect begins. So a screen makes no noise with what it still does after
  // the player has left it.
  class Hush {
   public:
    explicit Hush(bool isOn) : wasOn_(std::exchange(isOn_, isOn)) {}
    ~Hush() { isOn_ = wasOn_; }
    Hush(const Hush&) = delete;
    static bool isOn() { return isOn_; }

   private:
    static inline bool isOn_ = false;
    const bool wasOn_;
  };

  virtual ~AudioOut() = default;
  virtual void playMusic(const std::string& /*path*/, bool /*loop*/ = true) {}  // replaces the piece that plays
  virtual void pauseMusic() {}
  virtual void resumeMusic() {}
  virtual void stopMusic() {}
  virtual bool isMusicPlaying() const { return false; }  // true also while it is paused

  virtual int playEffect(const std::string& /*path*/) { return 0; }  // a number for stopEffect(); 0 = silent
  virtual void stopEffect(int /*number*/) {}
  virtual void stopAllEffects() {}
  virtual void preloadEffect(const std::string& /*path*/) {}

  // For the time that the window can't be seen: music and effects go on, but aren't heard.
  virtual void setSilent(bool) {}

  static AudioOut& current();
  static void setCurrent(AudioOut* to);  // null = silence
};
