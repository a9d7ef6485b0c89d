// Music and sound effects. Without a sound device everything is silent; so is a name that has neither a file nor a
// stand-in of its own.
#pragma once
#include <string>

class Audio {
 public:
  static void playMusic(const std::string& path, bool loop = true);  // in place of the piece that plays
  static void pauseMusic();
  static void resumeMusic();
  static void stopMusic();
  static bool isMusicPlaying();  // also while paused

  static int playEffect(const std::string& path);  // a number for stopEffect(); 0 = silent
  static void stopEffect(int id);
  static void stopAllEffects();
  static void preloadEffect(const std::string& path);
};
