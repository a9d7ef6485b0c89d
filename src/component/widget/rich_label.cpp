#include "component/widget/rich_label.h"

#include "framework/color_utils.h"

namespace {

constexpr int mostPieces = 500;

bool isDark(Color c) { return ColorUtils::onPaper(c) == c; }

// A piece that says nothing of its own looks like the layout's text.
void dress(Text& piece, const RichText& as, const Text& place) {
  bool isShort = as.color.size() == 6 && as.color[0] == '#';  // some tables leave out a 0 of the blue
  std::string text = isShort ? as.color.substr(0, 5) + '0' + as.color[5] : as.color;
  Color color = colorFromText(text).value_or(place.color());
  piece.setColor(isDark(place.color()) ? ColorUtils::onPaper(color) : color);
  piece.setFontSize(as.size > 0 ? float(as.size) : place.fontSize());
}

}  // namespace

RichLabel::RichLabel(Node& place)
    : place_(static_cast<Text&>(place)), root_(place.add<Node>()), wrap_(place_.area().width) {
  root_.setName("pieces");
}

void RichLabel::setString(const RichLabelLines& lines) {
  struct Line {
    std::vector<Text*> pieces;
    float width = 0, height = 0;
  };
  std::vector<Line> laidOut;
  const auto& pieces = root_.children();  // used again
  size_t used = 0;
  place_.setText("");
  for (const RichLine& line : lines) {
    laidOut.emplace_back();
    for (const RichText& segment : line) {
      for (std::string_view rest = segment.text; !rest.empty() && used < mostPieces;) {
        if (rest.front() == '\n') {
          laidOut.emplace_back();
          rest.remove_prefix(1);
          continue;
        }
        Line& last = laidOut.back();
        Text& piece = used < pieces.size() ? static_cast<Text&>(*pieces[used]) : root_.add<Text>();
        ++used;
        dress(piece, segment, place_);
        std::string_view words = rest.substr(0, rest.find('\n'));
        float room = wrap_ - last.width;
        if (wrap_ > 0) words = words.substr(0, Text::fitting(words, piece.fontSize(), room, last.width == 0));
        rest.remove_prefix(words.size());
        piece.setText(std::string(words));
        if (wrap_ > 0 && piece.width() > room)  // by the spaces at its end
          piece.setText(std::string(words.substr(0, words.find_last_not_of(' ') + 1)));
        last.pieces.push_back(&piece);
        last.width += piece.width();
        last.height = std::max(last.height, piece.height());
        if (!rest.empty() && rest.front() != '\n') laidOut.emplace_back();
      }
    }
  }

  while (pieces.size() > used) pieces.back()->removeFromParent();

  while (!laidOut.empty() && laidOut.back().pieces.empty()) laidOut.pop_back();
  float blank = Text::measure("x", place_.fontSize()).height;  // a line that keeps others apart
  for (Line& line : laidOut)
    if (line.pieces.empty()) line.height = blank;

  Size block;
  for (const Line& line : laidOut) block = {std::max(block.width, line.width), block.height + line.height};
  if (wrap_ > 0) block.width = wrap_;
  float y = block.height;
  for (const Line& line : laidOut) {
    float x = (block.width - line.width) * (place_.align() == TextAlign::Left     ? 0
                                            : place_.align() == TextAlign::Center ? 0.5f
                                                                                  : 1);
    y -= line.height;
    for (Text* piece : line.pieces) {
      piece->setPosition(x, y + line.height - piece->height());
      x += piece->width();
    }
  }
  float k = place_.maxWidth() > 0 ? std::min(1.f, place_.maxWidth() / std::max(1.f, block.width)) : 1;
  root_.setScale(k);
  place_.setArea({block.width * k, block.height * k});
}
