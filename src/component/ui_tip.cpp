#include "component/ui_tip.h"

#include "component/rich_label.h"
#include "game/text_words.h"

namespace {
constexpr float lowest = 240, highest = 860, around = 110;
}

UITip& UITip::show(const RichLabelLines& lines, const std::string& title) {
  UITip& tip = open<UITip>("UITip");
  tip.setText("top/plate/name", title.empty() ? TextWords::get(142) : title);
  tip.setTip(lines);
  return tip;
}

void UITip::setTip(const RichLabelLines& lines) {
  Text& text = find("txt");
  RichLabel::on(text).setString(lines);
  text.setScale(std::min(1.f, (highest - around) / std::max(1.f, text.height())));
  float height = std::max(lowest, text.height() * text.scale() + around);
  getPanelRoot().setSize(getPanelRoot().width(), height);
}
