// Where sounds go: to the window's audio or, in a client without a window, nowhere. A sound is a file's name or path.
// Without a device everything is silent; so is a name that has neither a file nor a stand-in of its own.
#pragma once
#include <string>
#include <utility>

class AudioOut {
 public:
  // While one exists with isLeft, no sound effect begins: its caller belongs to a screen that the player has left.
  class Hush {
   public:
    explicit Hush(bool isLeft) : before_(std::exchange(now_, isLeft)) {}
    ~Hush() { now_ = before_; }
    Hush(const Hush&) = delete;
    static bool now() { return now_; }

   private:
    static inline bool now_ = false;
    const bool before_;
  };

  virtual ~AudioOut() = default;
  virtual void playMusic(const std::string& /*path*/, bool /*loop*/ = true) {}  // replaces the piece that plays
  virtual void pauseMusic() {}
  virtual void resumeMusic() {}
  virtual void stopMusic() {}
  virtual bool isMusicPlaying() const { return false; }  // also while paused

  virtual int playEffect(const std::string& /*path*/) { return 0; }  // a number for stopEffect(); 0 = silent
  virtual void stopEffect(int /*id*/) {}
  virtual void stopAllEffects() {}
  virtual void preloadEffect(const std::string& /*path*/) {}

  virtual void setSilent(bool) {}  // the window can't be seen: all goes on, but isn't heard

  static AudioOut& current();
  static void setCurrent(AudioOut* out);  // null = silence
};
