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
  static constexpr int longest = 100;  // the most characters that our own client sends

  // The texts and faces of a line, in their order. The `meaning` of each is what was written for it: all of them joined
  // are the line again. What another client has sent is put on one line, and cut where `longest` Chinese characters end.
  static RichLine getChatItem(std::string_view written, float faceScale = 1);

  // A notice, parsed but never run: {{txt = "赤兔马", color = "#ff0000"}, {img = "images/faceIcon/1.png"}}. The `meaning`
  // of a piece is its field `data`. None when the text isn't a notice.
  static RichLine getNoticeParams(std::string_view text);
  // The words of a notice, or the text itself when it is none.
  static std::string getNoticeText(std::string_view text);

  // The beginning of a line. A Chinese character and a face are 1 wide, a Latin letter 0.5.
  static RichLine cut(RichLine line, double width);
};
