// The channels: what everybody says to the world, and the members of a legion to each other.
#pragma once
#include "component/screen/basic_panel.h"
#include "modules/social/chat/chat_list.h"
#include "modules/social/chat/speech_bar.h"

class ChannelPanel : public BasicPanel {
 public:
  void refresh();  // shows what was said
  void onRefused(const ChatRefusal& refusal);

 protected:
  ChannelPanel(const PanelPlace& place, ChatChannel channel);
  virtual bool maySpeakOrSay() const = 0;
  virtual bool runCommand(const std::string& /*text*/) const { return false; }  // false: the text isn't one
  virtual std::string emptyHint() const = 0;

  SpeechBar& bar_ = SpeechBar::on(find("bar"));

 private:
  void onShowHandler() override;
  void onHideHandler() override;
  bool onSay(const std::string& text);
  void onSpeech(const std::string& text) { bar_.write(text); }  // the words that the phone has understood
  void markRead();

  ChatChannel channel_;
  bool isShown_ = false;
  ChatList& lines_ = ChatList::on(find("lines"));
  Text& emptyTxt_ = find("emptyTxt");
};

class WorldChatPanel : public ChannelPanel {
 public:
  static constexpr auto NAME = "WorldChatPanel";
  explicit WorldChatPanel(const PanelPlace& place);

 private:
  bool maySpeakOrSay() const override;
  bool runCommand(const std::string& text) const override;
  std::string emptyHint() const override;
};

class LegionChatPanel : public ChannelPanel {
 public:
  static constexpr auto NAME = "LegionChatPanel";
  explicit LegionChatPanel(const PanelPlace& place);

 private:
  bool maySpeakOrSay() const override;
  std::string emptyHint() const override;
  bool mayRecordOrSay();
  void onVoice(const SpeechBar::Recording& recording);
};
