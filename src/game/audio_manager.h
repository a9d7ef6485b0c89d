// Everything that is heard: music, sound effects and the voice messages of the chat, by name and as the player has
// switched them on. While a voice message plays, the rest is silent.
//
//   AudioManager::playEffect("yx_error");
#pragma once
#include <string>
#include <string_view>

#include "platform/core/handler.h"

class AudioManager {
 public:
  static void init();  // once at the start

  static void musicEnable(bool flag);
  static void effectEnable(bool flag);

  static void playMusic(const std::string& name, bool force = false);  // a piece that plays goes on, unless forced
  static void playSceneMusic() { playMusic("BGM_city"); }
  static void playWorldMusic() { playMusic("BGM_dungeon"); }
  static void playDungeonMusic() { playMusic("battle_fb01"); }
  static void pauseMusic();
  static void resumeMusic();
  static void playEffect(const std::string& name);
  static void preloadEffect(const std::string& name);
  static void stopAll();  // when a game state ends

  static int longestRecording();  // s; limits the voice messages of other clients, whatever length they claim
  static constexpr size_t mostRecordings = 16;  // that are kept
  // Voice messages, by the id that their sender gave them. `data` is the sound as base64 text; the day's last ones are kept.
  // False when there is neither data nor a kept file: the server has to be asked. `onStop` is told once, when the
  // message has ended or was stopped.
  static bool playRecorderSound(std::string_view chatId, std::string_view data, int seconds,
                                const Handler<void()>& onStop = {});
  static bool saveRecorderSound(std::string_view chatId, std::string_view data);
  static void stopRecorderSound(bool resumeMusic = true);
  static void clearAudioCache();  // deletes the voice messages of earlier days
  // Who gets the next recordings, as base64 text.
  static void setRecorderEndCallback(const Handler<void(const std::string&)>& callback);
};
