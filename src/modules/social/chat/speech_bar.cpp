#include "modules/social/chat/speech_bar.h"

#include <utility>

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/chat_text.h"
#include "game/phone_event.h"
#include "game/sdk_manager.h"
#include "modules/social/chat/emotion_panel.h"
#include "platform/core/clock.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr int kMostFaces = 6;
constexpr int kLongestRecording = 15'000;  // ms
constexpr double kRecorderPause = 2;       // s between two starts
constexpr double kLongestWork = 5;         // s that the recorder may take to hand over a sound

int countFaces(const RichLine& line) {
  return int(std::ranges::count_if(line, [](const RichText& piece) { return !piece.img.empty(); }));
}

// The marks of notices are made of these characters, so players may not use them.
bool isHarmful(std::string_view text) {
  constexpr std::string_view refused[] = {"'", "\"", "“", "”", "‘", "’", "(<", ">)", "/", "\\"};
  return std::ranges::any_of(refused, [text](std::string_view part) { return text.find(part) != text.npos; });
}

}  // namespace

SpeechBar::SpeechBar(Node& layout) : BasicComponent(layout) {
  constexpr int longestText = 40;
  box_.setPlaceholder(TextWords::get(901));  // 说点什么吧
  box_.setMaxLength(longestText);
  ComponentUtils::editBoxFilterWorld(box_, handler(this, &SpeechBar::removeExcessFaces));

  if (!runsOnPhone()) box_.onReturnKey(handler(this, &SpeechBar::onSend));  // a phone's return key closes the keyboard
  onGuardedTap(find("sendBtn"), &SpeechBar::onSend);
  onTap(find("emotionBtn"), &SpeechBar::toggleFaces);
  NodeUtils::setEnable(voiceBtn_, false);
}

// ---- words

void SpeechBar::onSend() {
  if (BasicModule* module = BasicModule::of(getPanelRoot())) module->callIfShown(&EmotionPanel::close);
  if (maySpeakOrSay && !maySpeakOrSay()) return;
  std::string text(StringUtils::trim(box_.text()));
  box_.setText(text);
  if (text.empty()) {
    if (warnsOfEmpty) GameUi::current().showSysMessage("不可发送空消息！");
    return;
  }
  if (isHarmful(text)) return GameUi::current().showSysMessage("聊天信息中有敏感字符");
  const bool isSent = onSay(text);
  if (isSent) box_.setText("");
}

void SpeechBar::giveBack(const std::string& text) {
  box_.setText(box_.text().empty() ? text : text + " " + box_.text());
}

// ---- faces

void SpeechBar::removeExcessFaces() {
  std::string allowed;
  int faces = 0;
  for (const RichText& piece : ChatText::getChatItem(box_.text())) {
    const bool isFace = !piece.img.empty();
    if (isFace) ++faces;
    if (!isFace || faces <= kMostFaces) allowed += piece.meaning;
  }
  if (faces > kMostFaces) box_.setText(allowed);
}

void SpeechBar::toggleFaces() {
  BasicModule* module = BasicModule::of(getPanelRoot());
  if (!module) return;
  auto& faces = module->getPanel<EmotionPanel>();
  if (faces.isVisible()) {
    faces.hide();
  } else {
    module->show<EmotionPanel>(handler(this, &SpeechBar::addFace));
  }
}

void SpeechBar::addFace(const std::string& code) {
  if (countFaces(ChatText::getChatItem(box_.text())) < kMostFaces) box_.setText(box_.text() + code);
}

// ---- the voice

void SpeechBar::listenToVoice(const Handler<bool()>& mayRecord, const Handler<void(const Recording&)>& onVoice) {
  mayRecord_ = mayRecord;
  onVoice_ = onVoice;
  if (!SDKManager::canRecord()) return;

  NodeUtils::setEnable(voiceBtn_, true);
  // The recorder may go on during a call, which nobody else is to hear.
  MsgCenter::addEventListener(AppEvent::PHONE_ENTER_BACKGROUND, handler(this, &SpeechBar::cancelRecording));
  onGuardedTap(voiceBtn_, &SpeechBar::sendRecording, {},
               {.lockMs = 0,
                .onBegan = handler(this, &SpeechBar::startRecording),
                .onCancelled = handler(this, &SpeechBar::cancelRecording)});
}

void SpeechBar::startRecording() {
  const double sinceLastStart = Clock::secondsAwake() - lastRecordingStart_;
  if (sinceLastStart <= kRecorderPause || !mayRecord_()) return;

  if (sinceLastStart > awaitedSeconds_ + kLongestWork) awaitedSeconds_ = 0;  // the last recording has brought no sound
  lastRecordingStart_ = Clock::secondsAwake();
  isRecording_ = true;

  AudioManager::setRecorderEndCallback(handler(this, &SpeechBar::onRecorded));
  AudioManager::hushForRecorder();
  SDKManager::showASRDigitalDialog();
  TimerManager::addOnce(kLongestRecording, handler(this, &SpeechBar::sendRecording));
}

void SpeechBar::sendRecording() { stopRecording(true); }
void SpeechBar::cancelRecording() { stopRecording(false); }

void SpeechBar::stopRecording(bool isWanted) {
  TimerManager::remove(handler(this, &SpeechBar::sendRecording));
  if (!isRecording_) return;

  isRecording_ = false;
  if (isWanted) {
    awaitedSeconds_ = std::max(1, int(Clock::secondsAwake() - lastRecordingStart_));
    SDKManager::hideASRDigitalDialog();
  } else {
    SDKManager::cancelASRDigitalDialog();
  }
  AudioManager::resumeMusic();
}

// The recorder needs a moment for each sound, and the player may be speaking again by then.
void SpeechBar::onRecorded(const std::string& sound) {
  const bool hasEndedByItself = awaitedSeconds_ == 0;
  if (hasEndedByItself) sendRecording();  // sets awaitedSeconds_
  const int seconds = std::exchange(awaitedSeconds_, 0);
  if (seconds > 0) onVoice_({sound, seconds});
}
