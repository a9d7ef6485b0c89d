// Where the player writes what he says in a channel or a conversation, with faces, or says it aloud.
//
//   SpeechBar& bar = SpeechBar::on(find("bar"));
//   bar.onSay = handler(this, &X::onSay);         // false: his words stay in the box
#pragma once
#include "component/screen/basic_component.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"

class SpeechBar : public BasicComponent {
 public:
  static SpeechBar& on(Node& layout) { return layout.getOrAttach<SpeechBar>(); }
  explicit SpeechBar(Node& layout);  // called by on()

  Handler<bool(const std::string&)> onSay;
  Handler<bool()> maySpeakOrSay;           // asked before his words are checked; without it, he may always speak
  bool warnsOfEmpty = false;               // whether a message tells the player that there is nothing to send
  void giveBack(const std::string& text);  // puts refused words before what the player has written since
  void write(const std::string& text) { box_.setText(text); }  // in place of what stands there
  void setLongest(int characters) { box_.setMaxLength(characters); }

  // For channels in which voices are heard: `mayRecord` is asked before a recording, `onVoice` gets it as base64 text.
  struct Recording {
    std::string sound;
    int seconds = 0;
  };
  void listenToVoice(const Handler<bool()>& mayRecord, const Handler<void(const Recording&)>& onVoice);

 private:
  void onSend();
  void toggleFaces();
  void addFace(const std::string& code);
  void removeExcessFaces();
  void startRecording();
  void sendRecording();
  void cancelRecording();
  void stopRecording(bool isWanted);
  void onRecorded(const std::string& sound);

  EditBox& box_ = find("inputBox");
  Button& voiceBtn_ = find("voiceBtn");
  Handler<bool()> mayRecord_;
  Handler<void(const Recording&)> onVoice_;
  double lastRecordingStart_ = -1e9;  // in Clock::secondsAwake(); long ago, so that the first recording needn't wait
  // The length of a recording whose sound is still to come. 0: none is awaited.
  int awaitedSeconds_ = 0;
  bool isRecording_ = false;
};
