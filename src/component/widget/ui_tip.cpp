#include "component/widget/ui_tip.h"

#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/screen.h"

namespace {
constexpr float kLeastHeight = 240, kTextMargin = 85, kScreenMargin = 100, kFontSize = 24;
}

void UITip::show(const Handler<Content()>& content) {
  UITip& tip = open<UITip>("UITip");
  tip.content_ = content;
  tip.update();
}

void UITip::show(const RichLabelLines& lines, const std::string& title) {
  show(handler([content = Content{lines, title}] { return content; }));
}

void UITip::update() {
  if (!content_) return;  // the screen whose content it shows has closed
  const auto [lines, title] = content_();
  setText("top/plate/name", title.empty() ? TextWords::get(Words::notice) : title);
  setTip(lines);
}

void UITip::showTexts(int first, int last, int title, std::initializer_list<int> headings) {
  RichLabelLines lines;
  for (int text = first; text <= last; ++text) {
    const bool isHeading = std::ranges::find(headings, text) != headings.end();
    const int size = isHeading ? ColorUtils::tipSize24 : ColorUtils::tipSize20;
    const Color color = isHeading ? ColorUtils::commonColor::FuBiaoTi : ColorUtils::commonColor::MiaoShu;
    lines.push_back({{TextWords::get(text), size, color}});
  }
  show(lines, TextWords::get(title));
}

void UITip::setTip(const RichLabelLines& lines) {
  Text& text = find("txt");
  float room = Screen::layoutSize().height - kScreenMargin - kTextMargin;
  text.setFontSize(kFontSize);
  RichLabel::on(text).setString(lines);
  if (text.height() > room) {  // smaller letters, which fill the width all the same
    text.setFontSize(kFontSize * std::sqrt(room / text.height()));
    RichLabel::on(text).setString(lines);
  }
  text.setScale(std::min(1.f, room / std::max(1.f, text.height())));

  Node& panel = getPanelRoot();
  panel.setSize(panel.width(), std::max(kLeastHeight, text.height() * text.scale() + kTextMargin));
  float widest = RichLabel::on(text).realWidth();  // the lines stand together in the middle
  text.setX((panel.width() + (text.width() - widest) * text.scale()) / 2);
}
