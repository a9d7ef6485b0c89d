#include "modules/social/chat/channel_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "game/audio_manager.h"
#include "game/chat_text.h"
#include "game/global_config.h"
#include "game/phone_event.h"
#include "game/proxy/start/system_proxy.h"
#include "game/say.h"
#include "modules/social/chat/emotion_panel.h"

ChannelPanel::ChannelPanel(const PanelPlace& place, ChatChannel channel)
    : BasicPanel(place, "ChannelPanel"), channel_(channel) {
  bar_.onSay = handler(this, &ChannelPanel::onSay);
  bar_.maySpeakOrSay = handler(this, &ChannelPanel::maySpeakOrSay);
  lines_.onEnd = handler(this, &ChannelPanel::markRead);

  listen(AppEvent::PROXY_CHAT_LINES, &ChannelPanel::refresh);
  listen(AppEvent::PHONE_SPEECH, &ChannelPanel::onSpeech);
  MsgCenter::addEventListener(AppEvent::PROXY_CHAT_REFUSED, handler(this, &ChannelPanel::onRefused));
}

void ChannelPanel::onShowHandler() {
  refresh();
  if (!isShown_) lines_.jumpToEnd();  // after a new login, the player stays at the lines that he is reading
  isShown_ = true;
}

void ChannelPanel::onHideHandler() {
  isShown_ = false;
  AudioManager::stopRecorderSound();
  module().callIfShown(&EmotionPanel::close);
}

void ChannelPanel::refresh() {
  const auto& chat = proxy<ChatProxy>();
  const auto& said = channel_ == ChatChannel::LEGION ? chat.getLegionChatList() : chat.getWorldChatList();
  lines_.show(said, chat.getNotReadChatNum(channel_));
  emptyTxt_.setVisible(said.empty());
  if (said.empty()) emptyTxt_.setText(emptyHint());
}

void ChannelPanel::markRead() { proxy<ChatProxy>().resetNotReadChatNum(channel_); }

bool ChannelPanel::onSay(const std::string& text) {
  const bool isCommand = runCommand(text);
  if (isCommand) return false;  // so that it stays in the box

  const bool isSent = proxy<ChatProxy>().speak(channel_, text);
  if (isSent) lines_.jumpToEnd();
  return isSent;
}

void ChannelPanel::onRefused(const ChatRefusal& refusal) {
  if (refusal.channel == channel_) bar_.giveBack(refusal.text);
}

// ---- the world

WorldChatPanel::WorldChatPanel(const PanelPlace& place) : ChannelPanel(place, ChatChannel::WORLD) {
  const bool isTester = GlobalConfig::chatMinLv() == 1;  // only the testers' switch in the login makes it so low
  if (isTester) bar_.setLongest(ChatText::longest);
}

static bool mayReachWorld() {
  return proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) >= GlobalConfig::chatMinLv();
}

bool WorldChatPanel::maySpeakOrSay() const {
  if (!mayReachWorld()) say(925, GlobalConfig::chatMinLv());  // 主公达到{}级可在世界频道发言
  return mayReachWorld();
}

// Commands for testers. They work in the released game, too.
bool WorldChatPanel::runCommand(const std::string& text) const {
  constexpr std::string_view askVersion = "serverVersion#", logTextures = "log my texture use";
  if (text.starts_with(askVersion) && text.size() > askVersion.size()) {
    proxy<SystemProxy>().askServerVersion(text.substr(askVersion.size()));
    return true;
  }
  if (text == logTextures) TextureManager::writeCachedTextureInfo();
  return text == logTextures;
}

std::string WorldChatPanel::emptyHint() const {
  // 天下一片寂静，主公来说第一句吧 / 主公达到{}级可在世界频道发言
  return mayReachWorld() ? TextWords::get(935) : TextWords::get(925, GlobalConfig::chatMinLv());
}

// ---- the legion

LegionChatPanel::LegionChatPanel(const PanelPlace& place) : ChannelPanel(place, ChatChannel::LEGION) {
  bar_.listenToVoice(handler(this, &LegionChatPanel::mayRecordOrSay), handler(this, &LegionChatPanel::onVoice));
}

bool LegionChatPanel::maySpeakOrSay() const { return proxy<RoleProxy>().hasLegionOrSay(); }

std::string LegionChatPanel::emptyHint() const {
  // 盟友们还没有说话 / 加入同盟后，可在这里与盟友商议军情
  return TextWords::get(proxy<RoleProxy>().hasLegion() ? 936 : 937);
}

bool LegionChatPanel::mayRecordOrSay() {
  return maySpeakOrSay() && proxy<ChatProxy>().canSpeakOrSay(ChatChannel::LEGION);
}

void LegionChatPanel::onVoice(const SpeechBar::Recording& recording) {
  proxy<ChatProxy>().speakVoice(ChatChannel::LEGION, recording.sound, recording.seconds);
}
