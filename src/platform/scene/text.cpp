#include "platform/scene/text.h"

#include <utility>

#include "platform/core/characters.h"
#include "platform/core/log.h"
#include "platform/scene/corners.h"
#include "platform/scene/glyph_pages.h"
#include "platform/scene/screen.h"

struct Text::Line {
  std::u32string text;
  float width = 0;         // in font sizes
  bool isWrapped = false;  // goes on with the sentence of the line before
};

namespace {

constexpr char32_t kEllipsis = U'…';
constexpr float kRounding = 1e-3f;  // in font sizes: sums of widths may be off by this much

bool isOneOf(std::u32string_view all, char32_t c) { return all.find(c) != all.npos; }

// Chinese breaks anywhere, but a line neither starts with closing punctuation nor ends with opening one. Latin words
// stay whole, and so do numbers with their unit.
bool mayBreak(char32_t before, char32_t after) {
  if (after == ' ' || isOneOf(U"，。、；：！？）》」』】〉〕”’…—～·％,.;:!?)]}%", after)) return false;
  if (isOneOf(U"（《「『【〈〔“‘([{", before)) return false;
  if (before >= '0' && before <= '9') return false;
  return before == ' ' || before >= 0x2e80 || after >= 0x2e80 || isOneOf(U"，。、；：！？）》」』】〉〕”’…—", before);
}

// A centred sentence that is a little too long for its line would end in one or two characters below it. Its last line
// begins after a comma instead, if there is one and the line has room for what follows.
void breakAtPause(std::u32string& before, std::u32string& last, Font& font, float wrap) {
  size_t pause = before.find_last_of(U"，。！？；") + 1;
  if (pause == 0 || pause < before.size() / 4) return;  // hardly anything would be left of the line before
  while (pause < before.size() && !mayBreak(before[pause - 1], before[pause])) ++pause;  // a closing quote stays there
  std::u32string text = before.substr(pause) + last;
  float width = 0;
  for (char32_t c : text) width += font.advance(c);
  if (width > wrap) return;
  before.resize(pause);
  last = std::move(text);
}

// How light the colour looks, from 0 to 255.
int lightness(Color c) { return (c.r * 30 + c.g * 59 + c.b * 11) / 100; }

// Light colours become ink of the same hue, and pale ones plain ink.
Color onPaper(Color c) {
  constexpr Color plain = color(0x5d4630);  // as the layouts' "body"
  constexpr int readableLight = 78;
  int light = lightness(c);
  int strongest = std::max({c.r, c.g, c.b});
  if (light <= readableLight) return c;
  if (strongest - std::min({c.r, c.g, c.b}) < strongest * 2 / 5) return plain;
  auto darker = [&](uint8_t part) { return uint8_t(part * readableLight / light); };
  return {darker(c.r), darker(c.g), darker(c.b)};
}

// Deep red and blue are brightened first, then mixed with white, as are neon colours.
Color onDark(Color c) {
  constexpr int readableLight = 140, leastPart = 70;
  if (int light = lightness(c), strongest = std::max({c.r, c.g, c.b}); light > 0 && light < readableLight) {
    auto brighter = [&](int part) { return uint8_t(std::min(part * 255 / strongest, part * readableLight / light)); };
    c = {brighter(c.r), brighter(c.g), brighter(c.b)};
  }
  int light = lightness(c);
  int weakest = std::min({c.r, c.g, c.b});
  int white = std::max({0, (readableLight - light) * 256 / (255 - std::min(light, 254)),
                        (leastPart - weakest) * 256 / (255 - std::min(weakest, 254))});
  auto mixed = [&](int part) { return uint8_t(part + (255 - part) * white / 256); };
  return {mixed(c.r), mixed(c.g), mixed(c.b)};
}

float sane(float fontSize) { return fontSize >= 1 ? std::min(fontSize, 500.f) : 1; }

uint32_t multiply(uint32_t color, Color by) {
  auto channel = [&](int shift, uint32_t part) { return ((color >> shift & 255) * part + 127) / 255 << shift; };
  return channel(0, by.r) | channel(8, by.g) | channel(16, by.b) | (color & 0xff000000);
}

}  // namespace

Text::Text(std::string text, float fontSize, std::string_view font)
    : text_(std::move(text)), font_(&Font::named(font)), fontSize_(sane(fontSize)) {
  layOut();
}

Text::Text(const Text&) = default;
Text::~Text() = default;

std::shared_ptr<Node> Text::copy() const { return std::shared_ptr<Node>(new Text(*this)); }

void Text::setText(std::string_view text) {
  if (text == text_) return;
  text_ = text;
  layOut();
}

void Text::setFontSize(float size) {
  size = sane(size);
  if (size == fontSize_) return;
  fontSize_ = size;
  layOut();
}

void Text::setFont(std::string_view name) {
  Font* font = &Font::named(name);
  if (font == font_) return;
  font_ = font;
  layOut();
}

void Text::setOwnColor(Color color) {
  ownColor_ = color_ = color;
  markChanged();
}

bool Text::isOnPaper() const {
  constexpr int lightestInk = 105;
  return lightness(ownColor_) <= lightestInk;
}

void Text::setColor(Color color) {
  if (color != ownColor_) color = isOnPaper() ? onPaper(color) : onDark(color);
  color_ = color;
  markChanged();
}

void Text::setOutline(Color color, float width) {
  outlineColor_ = color;
  outline_ = std::clamp(width, 0.f, 20.f);
  needGlyphs();
}

void Text::setShadow(Color color, Vec2 offset) {
  shadowColor_ = color;
  shadow_ = offset;
  needGlyphs();
}

void Text::setArea(Size area) {
  if (area == area_) return;
  area_ = area;
  layOut();
}

void Text::setAlign(TextAlign align) {
  if (align == align_) return;
  align_ = align;
  layOut();
}

void Text::setMaxWidth(float width) {
  if (width == maxWidth_) return;
  maxWidth_ = width;
  layOut();
}

Size Text::measure(std::string_view text, float fontSize, std::string_view font) {
  Font& from = Font::named(font);
  float width = 0, widest = 0;
  int lines = 1;

  while (!text.empty()) {
    char32_t c = takeCharacter(text);
    if (c == '\n') {
      widest = std::max(widest, width);
      width = 0;
      ++lines;
    } else {
      width += from.advance(c);
    }
  }
  return {std::max(widest, width) * fontSize, float(lines) * Font::lineHeight(fontSize)};
}

size_t Text::bytesThatFit(std::string_view text, float fontSize, float width, bool cutsWords) {
  Font& from = Font::named(Font::plain);
  float x = 0;
  size_t breakAt = 0;
  char32_t before = 0;

  for (std::string_view rest = text; !rest.empty();) {
    size_t at = text.size() - rest.size();
    char32_t c = takeCharacter(rest);
    if (before && mayBreak(before, c)) breakAt = at;
    x += from.advance(c) * fontSize;
    if (x > width + 0.01f && c != ' ') {
      if (breakAt > 0 || !cutsWords) return breakAt;
      return at > 0 ? at : text.size() - rest.size();  // the first character counts in any case
    }
    before = c;
  }
  return text.size();
}

std::vector<Text::Line> Text::breakLines(float fontSize) const {
  constexpr size_t bytesPerCharacter = 3;  // in Chinese
  std::vector<Line> lines(1);
  lines[0].text.reserve(text_.size() / bytesPerCharacter + 1);
  float wrap = area_.width / fontSize;
  float x = 0;
  size_t breakAt = 0;  // where the current line may break; 0: nowhere yet

  for (std::string_view rest = text_; !rest.empty();) {
    char32_t c = takeCharacter(rest);
    Line* line = &lines.back();
    if (c == '\n' && maxWidth_ > 0) c = ' ';
    if (c == '\n') {
      lines.emplace_back();
      x = 0;
      breakAt = 0;
      continue;
    }

    if (!line->text.empty() && mayBreak(line->text.back(), c)) breakAt = line->text.size();
    float advance = font_->advance(c);
    if (wrap > 0 && x + advance > wrap + kRounding && c != ' ' && !line->text.empty()) {
      std::u32string moved = line->text.substr(breakAt ? breakAt : line->text.size());
      line->text.resize(line->text.size() - moved.size());
      line = &lines.emplace_back();
      line->text = std::move(moved);
      line->isWrapped = true;
      x = 0;
      breakAt = 0;
      for (char32_t m : line->text) x += font_->advance(m);
    }
    line->text += c;
    x += advance;
  }

  for (size_t i = 1; align_ == TextAlign::Center && i < lines.size(); ++i) {
    if (lines[i].isWrapped && (i + 1 == lines.size() || !lines[i + 1].isWrapped))
      breakAtPause(lines[i - 1].text, lines[i].text, *font_, wrap);
  }

  // In an area, spaces at which a line was broken would push it aside when it is centred, so they don't count. The last
  // line wasn't broken: spaces at its end count as they were written.
  for (Line& line : lines) {
    const size_t withoutSpaces = line.text.find_last_not_of(U' ') + 1;
    const bool isBeforeNewLine = &line != &lines.back();
    const size_t counted = wrap > 0 && isBeforeNewLine ? withoutSpaces : line.text.size();
    for (size_t i = 0; i < counted; ++i) line.width += font_->advance(line.text[i]);
  }
  return lines;
}

std::vector<Text::Line> Text::linesInArea() {
  constexpr float smaller = 0.94f;
  shownSize_ = fontSize_;
  std::vector<Line> lines = breakLines(shownSize_);
  if (area_.height <= 0) return lines;

  auto most = [&] { return size_t(std::max(1.f, area_.height / Font::lineHeight(shownSize_) + 0.01f)); };
  while (lines.size() > most() && shownSize_ > fontSize_ / 2) {
    shownSize_ *= smaller;
    lines = breakLines(shownSize_);
  }

  if (lines.size() > most()) {
    lines.resize(most());
    addDots(lines.back(), area_.width / shownSize_);
  }
  return lines;
}

void Text::layOut() {
  std::vector<Line> lines = linesInArea();
  float widest = 0;
  for (const Line& line : lines) widest = std::max(widest, line.width);
  if (maxWidth_ > 0 && widest * fontSize_ > maxWidth_) {
    shownSize_ = std::max(maxWidth_ / widest, fontSize_ / 2);
    float room = maxWidth_ / shownSize_;
    for (Line& line : lines)
      if (line.width > room + kRounding) addDots(line, room);
    widest = std::min(widest, room);
  }

  // A text that is shown smaller keeps its height and stands in the middle of it.
  float lineHeight = Font::lineHeight(shownSize_);
  float height = float(lines.size()) * Font::lineHeight(fontSize_);
  Size size{area_.width > 0 ? area_.width : widest * shownSize_, area_.height > 0 ? area_.height : height};
  top_ = size.height - (std::min(height, size.height) - float(lines.size()) * lineHeight) / 2;

  float y = top_;
  size_t count = 0;
  for (const Line& line : lines) count += line.text.size();
  characters_.clear();
  pens_.clear();
  characters_.reserve(count);
  pens_.reserve(count);

  for (const Line& line : lines) {
    y -= lineHeight;
    float left = startOf(line, size.width);
    for (char32_t c : line.text) {
      if (c != ' ') {
        characters_ += c;
        pens_.push_back({left, y + Font::baseline(shownSize_)});
      }
      left += font_->advance(c) * shownSize_;
    }
  }

  Node::setSize(size);
  needGlyphs();
}

float Text::startOf(const Line& line, float width) const {
  if (align_ == TextAlign::Left) return 0;
  const float room = width - line.width * shownSize_;
  return align_ == TextAlign::Center ? room / 2 : room;
}

std::vector<Text::CaretPlace> Text::caretPlaces() const {
  const std::vector<Line> lines = breakLines(shownSize_);
  const float lineHeight = Font::lineHeight(shownSize_);
  std::vector<CaretPlace> places;
  std::string_view rest = text_;
  Vec2 middle{0, top_ + lineHeight / 2};
  auto add = [&] { places.push_back({text_.size() - rest.size(), middle}); };

  for (const Line& line : lines) {
    middle = {startOf(line, width()), middle.y - lineHeight};
    for (size_t i = 0; i < line.text.size(); ++i) {
      add();
      middle.x += font_->advance(takeCharacter(rest)) * shownSize_;
    }
    add();
    if (rest.starts_with('\n')) rest.remove_prefix(1);
  }
  return places;
}

void Text::addDots(Line& line, float width) const {
  float dots = font_->advance(kEllipsis);
  while (!line.text.empty() && line.width + dots > width) {
    line.width -= font_->advance(line.text.back());
    line.text.pop_back();
  }
  line.text += kEllipsis;
  line.width += dots;
}

// A text that is seen takes them before the next picture.
void Text::needGlyphs() {
  page_ = nullptr;
  size_t layers = 1 + (outline_ > 0) + (shadow_ != Vec2{});
  willWriteQuads(characters_.size() * layers);
  markOrderChanged();
}

void Text::prepare(uint32_t pass) {
  constexpr float quarters = 4;  // of a pixel, in which the pages count rims
  float pixels = isInLayout() ? Screen::pixelsPerLayoutUnit() : Screen::pixelsPerUnit();

  if (!page_ || page_->edition() != edition_ || pixels != pixels_) {
    pixels_ = pixels;
    for (int tries = 0; tries < 5; ++tries, pixels_ /= 2) {  // a text that is too much for a page is drawn coarser
      int rim = outline_ > 0 ? std::max(1, int(std::lround(outline_ * pixels_ * quarters))) : 0;
      page_ = GlyphPages::take(*font_, std::max(1, int(std::lround(shownSize_ * pixels_))), rim, characters_, pass,
                               glyphs_);
      if (page_) break;
    }
    if (!page_) return logger::warn("文字太多，无法显示：{}字", characters_.size());
    edition_ = page_->edition();
    setTexture(page_->texture());
    markChanged();
  }
  page_->noteUse(pass);
}

void Text::writeQuads(Vertex* out, const Transform& world, uint32_t color) {
  if (!page_) return;

  // Glyphs that are shown as they were drawn, neither turned nor scaled, are sharp if they lie on whole pixels.
  float screen = Screen::pixelsPerUnit();
  auto isUnscaled = [&](float scale) { return std::fabs(scale * screen / pixels_ - 1) < 1e-3f; };
  bool isSharp = world.b == 0 && world.c == 0 && isUnscaled(world.a) && isUnscaled(world.d);
  Transform fromPixels = isSharp ? Transform{1 / screen,
                                             0,
                                             0,
                                             1 / screen,
                                             std::round(world.tx * screen) / screen,
                                             std::round(world.ty * screen) / screen}
                                 : world * Transform{1 / pixels_, 0, 0, 1 / pixels_, 0, 0};

  auto layer = [&](size_t first, Vec2 offset, Color own) {
    uint32_t shown = multiply(color, own);
    const Quad* glyph = glyphs_.data() + first;
    for (Vec2 pen : pens_) {
      Quad quad = *glyph++;
      quad.x += std::round((pen.x + offset.x) * pixels_);
      quad.y += std::round((pen.y + offset.y) * pixels_);
      writeCorners(out, quad, fromPixels, shown);
      out += 4;
    }
  };

  const size_t firstRim = outline_ > 0 ? characters_.size() : 0;  // in glyphs_; without rims, the first character
  if (shadow_ != Vec2{}) layer(firstRim, shadow_, shadowColor_);
  if (outline_ > 0) layer(firstRim, {}, outlineColor_);
  layer(0, {}, color_);
}
