// Texts of several colours and sizes in the place of a layout's text, from which they take font size, colour, alignment
// and the width at which lines break:
//
//   RichLabel::on(infoTxt).setString({{{"消耗 "}, {"1200", ColorUtils::wordRedColor}}, {{"第二行"}}});
//
// Where the layout's text is dark, on paper, light colours become readable ink.
#pragma once
#include "platform/core/rich_text.h"
#include "platform/scene/text.h"

class RichLabel {
 public:
  explicit RichLabel(Node& place);  // by on()
  static RichLabel& on(Text& place) { return place.as<RichLabel>(); }
  void setString(const RichLabelLines& lines);

 private:
  Text& place_;
  Node& root_;
  float wrap_;
};
