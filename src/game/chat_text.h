// What chat lines hold beside plain words: faces that players write as "#大笑", and notices that the server composes as a
// list of pieces.
//
//   RichLabel::on(row.txt).setString({ChatText::getChatItem(chat.context, 0.6f)});
#pragma once
#include <string>
#include <string_view>

#include "platform/core/rich_text.h"

class ChatText {
 public:
  static constexpr int longest = 100;  // characters that our own client sends
  // Texts and faces in their order; `data` holds what was written for each, so that all of them together are the text.
  // Whatever another client has sent, it is one line of that length.
  static RichLine getChatItem(std::string_view text, float faceScale = 1);

  // A notice, read as data alone: {{txt = "赤兔马", color = "#ff0000"}, {img = "images/faceIcon/1.png"}}. Nothing when the
  // text is none.
  static RichLine getNoticeParams(std::string_view text);
  static std::string getNoticeText(std::string_view text);  // its words, or the text itself when it is no notice

  // The beginning of a line, in width units as StringUtils counts them. A face is as wide as a character, and whole.
  static RichLine cut(RichLine line, double width);
};
