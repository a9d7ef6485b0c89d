// The newest line of the chat in a single row, for the HUD and for screens that lead to the chat:
//
//   ChatPreview::on(find("chatTxt"));      // a text with a maxWidth; it follows the chat by itself
#pragma once
#include "component/widget/rich_label.h"
#include "game/proxy/social/chat_proxy.h"

class ChatPreview : public Owner {
 public:
  static ChatPreview& on(Text& place) { return place.getOrAttach<ChatPreview>(); }
  static RichLine lineOf(const ChatInfo& chat);
  static RichLine wordsOf(const ChatInfo& chat);  // without the speaker's name
  void show(const ChatInfo& chat);
  void clear();
  // The system's words go when they are old or the player opens the chat; what somebody said stays.
  void clearNotice();

  explicit ChatPreview(Node& place);  // made by on()

 private:
  void onLines(const ChatLines& lines);
  Text& text_;
  // The layout's own words, which are seen while nobody has said anything.
  std::string idleText_;
  bool isNotice_ = false;
  int64_t shownTime_ = 0;  // in Unix seconds: when the last line that was shown was said
};
