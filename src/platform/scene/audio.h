// Music and sounds, by the names of their files. However many are heard together, none is distorted. Those that have no
// file are composed (sound_maker.h).
#pragma once
#include "platform/core/audio_out.h"

class Audio final : public AudioOut {
 public:
  void playMusic(const std::string& path, bool loop = true) override;
  void pauseMusic() override;
  void resumeMusic() override;
  void stopMusic() override;
  bool isMusicPlaying() const override;

  int playEffect(const std::string& path) override;
  void stopEffect(int id) override;
  void stopAllEffects() override;
  void preloadEffect(const std::string& path) override;
  void setSilent(bool on) override;
};
