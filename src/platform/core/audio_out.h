// Where sounds go: to the window's audio or, in a client without a window, nowhere. A sound is a file's name or path.
// Without a device everything is silent; so is a name that has neither a file nor a stand-in of its own.
#pragma once
#include <string>

class AudioOut {
 public:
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

  static AudioOut& current();
  static void setCurrent(AudioOut* out);  // null = silence
};
