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

  static void playMusic(const std::string& name);  // if it plays already, it goes on
  static void playSceneMusic() { playMusic("BGM_city"); }
  static void playWorldMusic() { playMusic("BGM_dungeon"); }    // on the map, despite the file's name
  static void playDungeonMusic() { playMusic("battle_fb01"); }  // in campaigns and battles
  static void pauseMusic();
  static void resumeMusic();
  static void playEffect(const std::string& name);
  static void preloadEffect(const std::string& name);
  static void stopAll();  // when a game state ends

  // Voice messages that players have sent ("recorder sounds"), by the id that their sender gave them. `data` is the sound
  // as base64 text, and may be empty if the message was kept. False when there is neither: the server has to be asked.
  // `onStop` is told once, when the message has ended or was stopped.
  static bool playRecorderSound(std::string_view chatId, std::string_view data, int seconds,
                                const Handler<void()>& onStop = {});
  static bool saveRecorderSound(std::string_view chatId, std::string_view data);
  static void stopRecorderSound();                 // and the music goes on
  static void clearAudioCache();                   // deletes the voice messages of earlier days
  static constexpr size_t mostVoiceMessages = 16;  // that are kept, the day's last ones
  static int longestVoiceMessage();                // s, whatever length another client claims

  // The player speaks a message of his own.
  static void hushForRecorder();  // it would record the music and other voices; until resumeMusic()
  // The callback gets the sound as base64 text.
  static void setRecorderEndCallback(const Handler<void(const std::string&)>& callback);
};
