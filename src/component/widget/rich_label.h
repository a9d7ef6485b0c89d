// Texts of several colours and sizes, with small pictures between them, in the place of a layout's text, from which they
// take font size, colour, alignment and the width at which lines break:
//
//   RichLabel::on(infoTxt).setString({{{"消耗 "}, {"1200", ColorUtils::wordRedColor}}, {{"第二行"}}});
//   RichLabel::on(chatTxt).setString({ChatText::getChatItem(chat.context, 0.6f)});
#pragma once
#include "platform/core/rich_text.h"
#include "platform/scene/text.h"

class Panel;
class Sprite;

class RichLabel {
 public:
  explicit RichLabel(Node& place);  // made by on()
  static RichLabel& on(Text& place) { return place.getOrAttach<RichLabel>(); }
  void setString(const RichLabelLines& lines);
  float realWidth() const { return realWidth_; }  // of the widest line, for what is drawn around it

 private:
  struct Line;
  // Widgets that were made for an earlier text are used again.
  template <class T>
  struct Pool {
    std::vector<T*> all = {};
    size_t used = 0;
  };
  template <class T>
  T& nextOf(Pool<T>& pool);
  void addText(std::vector<Line>& lines, const RichText& piece);
  void addPicture(std::vector<Line>& lines, const RichText& piece);
  void arrange(const std::vector<Line>& lines);

  Text& layoutText_;
  Node& root_;
  float wrapWidth_;  // the width at which lines break; 0: they don't
  float realWidth_ = 0;
  Pool<Text> texts_;
  Pool<Sprite> pictures_, clips_;
  Pool<Panel> underlines_;
};
