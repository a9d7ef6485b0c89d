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

bool isOneOf(std::u32string_view characters, char32_t c) { return characters.find(c) != characters.npos; }

// Chinese breaks anywhere, but a line neither starts with closing punctuation nor ends with opening one. Latin words
// stay whole, and so do numbers with their unit.
bool mayBreak(char32_t before, char32_t after) {
  if (after == ' ' || isOneOf(U"，。、；：！？）》」』】〉〕”’…—～·％,.;:!?)]}%", after)) return false;
  if (isOneOf(U"（《「『【〈〔“‘([{", before)) return false;
  if (before >= '0' && before <= '9') return false;
  constexpr char32_t firstChinese = 0x2e80;
  if (before == ' ' || before >= firstChinese || after >= firstChinese) return true;
  return isOneOf(U"，。、；：！？）》」』】〉〕”’…—", before);
}

// A centred sentence that is a little too long for its line would end in one or two characters below it. Its last line
// begins after a comma instead, if there is one and the line has room for what follows.
void breakAtPause(std::u32string& lineBefore, std::u32string& lastLine, Font& font, float areaWidth) {
  const size_t length = lineBefore.size();
  size_t pause = lineBefore.find_last_of(U"，。！？；") + 1;
  if (pause == 0 || pause < length / 4) return;  // hardly anything would be left of the line before
  while (pause < length && !mayBreak(lineBefore[pause - 1], lineBefore[pause])) ++pause;  // a closing quote stays there
  std::u32string newLastLine = lineBefore.substr(pause) + lastLine;
  float width = 0;
  for (char32_t c : newLastLine) width += font.advance(c);
  if (width > areaWidth) return;
  lineBefore.resize(pause);
  lastLine = std::move(newLastLine);
}

// How light the colour looks, from 0 to 255.
int lightness(Color c) { return (c.r * 30 + c.g * 59 + c.b * 11) / 100; }

// The shade of a colour that can be read on paper. Light colours become ink of the same hue, and pale ones plain ink.
Color readableOnPaper(Color c) {
  constexpr Color plainInk = color(0x5d4630);  // as the layouts' "body"
  constexpr int mostLight = 78;
  const int light = lightness(c);
  const int strongest = std::max({c.r, c.g, c.b});
  const int weakest = std::min({c.r, c.g, c.b});
  if (light <= mostLight) return c;
  const bool isPale = strongest - weakest < strongest * 2 / 5;
  if (isPale) return plainInk;
  auto darker = [&](uint8_t part) { return uint8_t(part * mostLight / light); };
  return {darker(c.r), darker(c.g), darker(c.b)};
}

// The shade of a colour that can be read on a dark plate. Deep red and blue are brightened first, then mixed with white,
// as are neon colours.
Color readableOnDark(Color c) {
  constexpr int leastLight = 140;
  constexpr int leastPart = 70;  // of red, green and blue each
  const int strongest = std::max({c.r, c.g, c.b});
  const int oldLight = lightness(c);
  if (oldLight > 0 && oldLight < leastLight) {
    auto brighter = [&](int part) { return uint8_t(std::min(part * 255 / strongest, part * leastLight / oldLight)); };
    c = {brighter(c.r), brighter(c.g), brighter(c.b)};
  }

  const int light = lightness(c);
  const int weakest = std::min({c.r, c.g, c.b});
  // How much white is mixed in, in 256ths: as much as either limit needs.
  const int whiteForLight = (leastLight - light) * 256 / (255 - std::min(light, 254));
  const int whiteForParts = (leastPart - weakest) * 256 / (255 - std::min(weakest, 254));
  const int white = std::max({0, whiteForLight, whiteForParts});
  auto mixed = [&](int part) { return uint8_t(part + (255 - part) * white / 256); };
  return {mixed(c.r), mixed(c.g), mixed(c.b)};
}

float validFontSize(float size) { return size >= 1 ? std::min(size, 500.f) : 1; }

uint32_t tinted(uint32_t color, Color tint) {
  auto channel = [&](int shift, uint32_t part) { return ((color >> shift & 255) * part + 127) / 255 << shift; };
  return channel(0, tint.r) | channel(8, tint.g) | channel(16, tint.b) | (color & 0xff000000);
}

}  // namespace

Text::Text(std::string text, float fontSize, std::string_view font)
    : text_(std::move(text)), font_(&Font::named(font)), fontSize_(validFontSize(fontSize)) {
  layOut();
}

Text::Text(const Text&) = default;
Text::~Text() = default;

std::shared_ptr<Node> Text::copyWithoutChildren() const { return std::shared_ptr<Node>(new Text(*this)); }

void Text::setText(std::string_view text) {
  if (text == text_) return;
  text_ = text;
  layOut();
}

void Text::setFontSize(float size) {
  size = validFontSize(size);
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
  if (color != ownColor_) color = isOnPaper() ? readableOnPaper(color) : readableOnDark(color);
  color_ = color;
  markChanged();
}

void Text::setOutline(Color color, float width) {
  outlineColor_ = color;
  outlineWidth_ = std::clamp(width, 0.f, 20.f);
  forgetGlyphs();
}

void Text::setShadow(Color color, Vec2 offset) {
  shadowColor_ = color;
  shadowOffset_ = offset;
  forgetGlyphs();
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

Size Text::measure(std::string_view text, float fontSize, std::string_view fontName) {
  Font& font = Font::named(fontName);
  float width = 0, widest = 0;
  int lines = 1;

  while (!text.empty()) {
    char32_t c = takeCharacter(text);
    if (c == '\n') {
      widest = std::max(widest, width);
      width = 0;
      ++lines;
    } else {
      width += font.advance(c);
    }
  }
  return {std::max(widest, width) * fontSize, float(lines) * Font::lineHeight(fontSize)};
}

size_t Text::bytesThatFit(std::string_view text, float fontSize, float width, bool cutsWords) {
  Font& font = Font::named(Font::plain);
  float x = 0;
  size_t breakAt = 0;  // the last place where the line may break; 0: none yet
  char32_t before = 0;

  for (std::string_view rest = text; !rest.empty();) {
    const size_t bytesBefore = text.size() - rest.size();
    const char32_t c = takeCharacter(rest);
    if (before && mayBreak(before, c)) breakAt = bytesBefore;
    x += font.advance(c) * fontSize;
    const bool isTooLong = x > width + 0.01f && c != ' ';
    if (isTooLong) {
      if (breakAt > 0 || !cutsWords) return breakAt;
      const bool isFirst = bytesBefore == 0;  // the first character counts in any case
      return isFirst ? text.size() - rest.size() : bytesBefore;
    }
    before = c;
  }
  return text.size();
}

std::vector<Text::Line> Text::breakLines(float fontSize) const {
  constexpr size_t bytesPerCharacter = 3;  // in Chinese
  std::vector<Line> lines(1);
  lines[0].text.reserve(text_.size() / bytesPerCharacter + 1);
  const float areaWidth = area_.width / fontSize;  // in font sizes, as x; 0: lines don't wrap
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
    const float advance = font_->advance(c);
    const bool isTooLong = areaWidth > 0 && x + advance > areaWidth + kRounding;
    if (isTooLong && c != ' ' && !line->text.empty()) {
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
    const bool endsSentence = i + 1 == lines.size() || !lines[i + 1].isWrapped;
    if (lines[i].isWrapped && endsSentence) breakAtPause(lines[i - 1].text, lines[i].text, *font_, areaWidth);
  }

  // In an area, spaces at which a line was broken would push it aside when it is centred, so they don't count. The last
  // line wasn't broken: spaces at its end count as they were written.
  for (Line& line : lines) {
    const size_t withoutSpaces = line.text.find_last_not_of(U' ') + 1;
    const bool isBeforeNewLine = &line != &lines.back();
    const size_t counted = areaWidth > 0 && isBeforeNewLine ? withoutSpaces : line.text.size();
    for (size_t i = 0; i < counted; ++i) line.width += font_->advance(line.text[i]);
  }
  return lines;
}

std::vector<Text::Line> Text::fitLinesIntoArea() {
  constexpr float smaller = 0.94f;  // the next font size to try, as a part of the last one
  shownSize_ = fontSize_;
  std::vector<Line> lines = breakLines(shownSize_);
  if (area_.height <= 0) return lines;

  auto mostLines = [&] { return size_t(std::max(1.f, area_.height / Font::lineHeight(shownSize_) + 0.01f)); };
  while (lines.size() > mostLines() && shownSize_ > fontSize_ / 2) {
    shownSize_ *= smaller;
    lines = breakLines(shownSize_);
  }

  if (lines.size() > mostLines()) {
    lines.resize(mostLines());
    cutWithEllipsis(lines.back(), area_.width / shownSize_);
  }
  return lines;
}

void Text::layOut() {
  std::vector<Line> lines = fitLinesIntoArea();
  float widest = 0;  // in font sizes
  for (const Line& line : lines) widest = std::max(widest, line.width);
  if (maxWidth_ > 0 && widest * fontSize_ > maxWidth_) {
    shownSize_ = std::max(maxWidth_ / widest, fontSize_ / 2);
    const float most = maxWidth_ / shownSize_;
    for (Line& line : lines)
      if (line.width > most + kRounding) cutWithEllipsis(line, most);
    widest = std::min(widest, most);
  }

  // A text that is shown smaller keeps its height and stands in the middle of it.
  float lineHeight = Font::lineHeight(shownSize_);
  const float fullHeight = float(lines.size()) * Font::lineHeight(fontSize_);
  const float shownHeight = float(lines.size()) * lineHeight;
  const Size size{area_.width > 0 ? area_.width : widest * shownSize_, area_.height > 0 ? area_.height : fullHeight};
  top_ = size.height - (std::min(fullHeight, size.height) - shownHeight) / 2;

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
  forgetGlyphs();
}

float Text::startOf(const Line& line, float width) const {
  if (align_ == TextAlign::Left) return 0;
  const float free = width - line.width * shownSize_;
  return align_ == TextAlign::Center ? free / 2 : free;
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

void Text::cutWithEllipsis(Line& line, float width) const {
  const float ellipsisWidth = font_->advance(kEllipsis);
  while (!line.text.empty() && line.width + ellipsisWidth > width) {
    line.width -= font_->advance(line.text.back());
    line.text.pop_back();
  }
  line.text += kEllipsis;
  line.width += ellipsisWidth;
}

// A text that is seen takes new ones before the next picture (prepare).
void Text::forgetGlyphs() {
  page_ = nullptr;
  size_t layers = 1;
  if (outlineWidth_ > 0) ++layers;
  if (shadowOffset_ != Vec2{}) ++layers;
  willWriteQuads(characters_.size() * layers);
  markOrderChanged();
}

void Text::prepare(uint32_t pass) {
  const float pixelsPerUnit = isInLayout() ? Screen::pixelsPerLayoutUnit() : Screen::pixelsPerUnit();
  const bool hasGlyphs = page_ && page_->edition() == edition_ && pixelsPerUnit == pixelsPerUnit_;

  if (!hasGlyphs) {
    pixelsPerUnit_ = pixelsPerUnit;
    constexpr float rimsPerPixel = GlyphPages::rimsPerPixel;
    // A text that is too much for a page is drawn more coarsely.
    for (int tries = 0; tries < 5; ++tries, pixelsPerUnit_ /= 2) {
      const int rim =
          outlineWidth_ > 0 ? std::max(1, int(std::lround(outlineWidth_ * pixelsPerUnit_ * rimsPerPixel))) : 0;
      const int sizeInPixels = std::max(1, int(std::lround(shownSize_ * pixelsPerUnit_)));
      page_ = GlyphPages::pageWith(*font_, sizeInPixels, rim, characters_, pass, glyphs_);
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
  const float screenPixelsPerUnit = Screen::pixelsPerUnit();
  auto isUnscaled = [&](float scale) { return std::fabs(scale * screenPixelsPerUnit / pixelsPerUnit_ - 1) < 1e-3f; };
  const bool isSharp = world.b == 0 && world.c == 0 && isUnscaled(world.a) && isUnscaled(world.d);
  Transform fromPixels;
  if (isSharp) {
    const float left = std::round(world.tx * screenPixelsPerUnit) / screenPixelsPerUnit;
    const float bottom = std::round(world.ty * screenPixelsPerUnit) / screenPixelsPerUnit;
    fromPixels = {1 / screenPixelsPerUnit, 0, 0, 1 / screenPixelsPerUnit, left, bottom};
  } else {
    fromPixels = world * Transform{1 / pixelsPerUnit_, 0, 0, 1 / pixelsPerUnit_, 0, 0};
  }

  auto writeLayer = [&](size_t firstGlyph, Vec2 offset, Color layerColor) {
    const uint32_t shownColor = tinted(color, layerColor);
    const Quad* glyph = glyphs_.data() + firstGlyph;
    for (Vec2 pen : pens_) {
      Quad quad = *glyph;
      quad.x += std::round((pen.x + offset.x) * pixelsPerUnit_);
      quad.y += std::round((pen.y + offset.y) * pixelsPerUnit_);
      writeCorners(out, quad, fromPixels, shownColor);
      ++glyph;
      out += 4;
    }
  };

  const size_t firstRim = outlineWidth_ > 0 ? characters_.size() : 0;  // without rims the characters themselves
  if (shadowOffset_ != Vec2{}) writeLayer(firstRim, shadowOffset_, shadowColor_);
  if (outlineWidth_ > 0) writeLayer(firstRim, {}, outlineColor_);
  writeLayer(0, {}, color_);
}
