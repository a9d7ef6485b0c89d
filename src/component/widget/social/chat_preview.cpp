#include "component/widget/social/chat_preview.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/chat_text.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {
constexpr double kLongestLine = 20;    // width units
constexpr double kLongestNotice = 26;  // of what is shared or given away: no name is put before it
constexpr float kFaceScale = 0.6f;
constexpr int kNoticeLife = 1'001'000;  // ms: about a quarter of an hour

// There is room for a single row, whatever was written.
RichLine inOneRow(RichLine line) {
  for (RichText& piece : line) piece.text = StringUtils::inOneRow(std::move(piece.text));
  return line;
}
}  // namespace

ChatPreview::ChatPreview(Node& place) : text_(place.as<Text>()), idleText_(text_.text()) {
  MsgCenter::addEventListener(AppEvent::PROXY_GET_CHAT_INFO, handler(this, &ChatPreview::onLines));
  MsgCenter::addEventListener(AppEvent::PROXY_CHAT_RESP, handler(this, &ChatPreview::show));
  // This happens at a new login, or when the player leaves the legion whose line is shown.
  MsgCenter::addEventListener(AppEvent::CLEAR_TOOLBAR_CMD, handler(this, &ChatPreview::clear));
  if (const ChatInfo* last = proxy<ChatProxy>().getLastChatInfo()) show(*last);
}

RichLine ChatPreview::lineOf(const ChatInfo& chat) {
  if (chat.isSystem()) {
    std::string text = chat.name + ":" + ChatText::getNoticeText(chat.context);
    return inOneRow({{StringUtils::formatShortContent(text, kLongestLine), ColorUtils::wordGreenColor}});
  }

  // A packet that a player gives to everybody is announced by the server.
  bool isOfPacket = chat.extendValue == ChatInfo::SERVERS_PACKET;
  if (isOfPacket || chat.share) {
    RichLine line = ChatText::getNoticeParams(chat.context);
    if (isOfPacket && !line.empty()) line[0].text += ":";  // the giver's name
    return inOneRow(ChatText::cut(std::move(line), kLongestNotice));
  }

  RichLine line = wordsOf(chat);
  line.insert(line.begin(), {chat.name + ":"});
  return line;
}

RichLine ChatPreview::wordsOf(const ChatInfo& chat) {
  if (chat.isVoice()) return {{TextWords::get(933)}};  // （语音）
  if (chat.extendValue == ChatInfo::PLAYERS_PACKET) return {{TextWords::get(Words::sentRedBag)}};
  return ChatText::cut(ChatText::getChatItem(chat.context, kFaceScale), kLongestLine);
}

// After a login the lines come channel by channel, so the last to come may be older than what is shown.
void ChatPreview::onLines(const ChatLines& lines) {
  if (lines.chats.back().time >= shownTime_) show(lines.chats.back());
}

void ChatPreview::show(const ChatInfo& chat) {
  shownTime_ = chat.time;
  RichLabel::on(text_).setString({lineOf(chat)});
  isNotice_ = chat.isSystem();
  if (isNotice_) TimerManager::addOnce(kNoticeLife, handler(this, &ChatPreview::clearNotice));
}

void ChatPreview::clearNotice() {
  if (isNotice_) clear();
}

void ChatPreview::clear() {
  RichLabel::on(text_).setString({{{idleText_}}});
  isNotice_ = false;
}
