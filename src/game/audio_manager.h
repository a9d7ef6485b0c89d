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
  static void init();  // to be called once, at the start

  static void musicEnable(bool on);
  static void effectEnable(bool on);

  static void playMusic(const std::string& name);  // a piece that plays already goes on
  static void playSceneMusic() { playMusic("BGM_city"); }
  static void playWorldMusic() { playMusic("BGM_dungeon"); }    // on the map, despite the file's name
  static void playDungeonMusic() { playMusic("battle_fb01"); }  // in campaigns and battles
  static void pauseMusic();
  static void resumeMusic();
  static void playEffect(const std::string& name);
  static void preloadEffect(const std::string& name);
  static void stopAll();  // to be called when a game state ends

  // Voice messages that players have sent ("recorder sounds"), by the id that their sender gave them. `data` is the sound
  // as base64 text, and may be empty if the message was kept. False when there is neither: the server has to be asked.
  // `onStop` is called once, when the message has ended or was stopped.
  static bool playRecorderSound(std::string_view chatId, std::string_view data, int seconds,
                                const Handler<void()>& onStop = {});
  static bool saveRecorderSound(std::string_view chatId, std::string_view data);
  static void stopRecorderSound();                 // the music goes on
  static void clearAudioCache();                   // deletes the voice messages of earlier days
  static constexpr size_t mostVoiceMessages = 16;  // how many of today's are kept
  static int longestVoiceMessage();                // in seconds; a longer recording isn't played

  // The player speaks a message of his own. Until resumeMusic() all else is silent, since it would be recorded, too.
  static void hushForRecorder();
  // The callback gets what was recorded as base64 text.
  static void setRecorderEndCallback(const Handler<void(const std::string&)>& callback);
};
