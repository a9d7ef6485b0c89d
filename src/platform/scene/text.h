// Text on the screen. Its size is right at once after any change.
#pragma once
#include <string>

#include "platform/scene/font.h"
#include "platform/scene/node.h"

class GlyphPage;

enum class TextAlign : uint8_t { Left, Center, Right };

class Text : public Node {
 public:
  Text() : Text(std::string()) {}
  explicit Text(std::string text, float fontSize = 22, std::string_view font = Font::plain);
  ~Text() override;

  const std::string& text() const { return text_; }
  void setText(std::string_view text);
  float fontSize() const { return fontSize_; }
  void setFontSize(float size);
  void setFont(std::string_view name);  // an unknown name gives the plain font

  // The colour for which its place was made, given by the layout or by the code that makes the text. It tells what lies
  // behind: paper behind a dark colour, a dark plate behind a light one.
  Color ownColor() const { return ownColor_; }
  void setOwnColor(Color color);
  bool isOnPaper() const;
  Color color() const { return color_; }
  // Any other colour than the text's own is shown in a shade of it that can be read on what lies behind.
  void setColor(Color color);
  void setOutline(Color color, float width);                       // width 0: none
  void setShadow(Color color = {0, 0, 0}, Vec2 offset = {2, -2});  // offset 0,0: none

  // A fixed area: lines break at its width, and alignment counts within it. A width or height of 0 follows the text. A
  // text that is too long for the height is shown smaller, down to half its size, and then cut with "…".
  void setArea(Size area);
  Size area() const { return area_; }
  void setSize(Size area) override { setArea(area); }
  using Node::setSize;
  void setAlign(TextAlign align);
  TextAlign align() const { return align_; }
  // Makes it a single line. If that is wider than this, it is shown smaller, down to half its size, and then cut with
  // "…". 0: no limit, and as many lines as the text has.
  void setMaxWidth(float width);
  float maxWidth() const { return maxWidth_; }

  // Where a caret can stand, in the order of the text: before each character and behind the last one of each line.
  // Where a line is wrapped, its end and the beginning of the next one are the same place in the text.
  struct CaretPlace {
    size_t bytesBefore;  // of the text
    Vec2 middle;         // in the node, half way up the line
  };
  std::vector<CaretPlace> caretPlaces() const;

  static Size measure(std::string_view text, float fontSize, std::string_view fontName = Font::plain);
  // How many bytes of the text fit on a line of this width: all, or up to where it may break. If even the first word is
  // too long, `cutsWords` says whether it is cut. If it isn't, the result is 0.
  static size_t bytesThatFit(std::string_view text, float fontSize, float width, bool cutsWords);

 protected:
  Text(const Text& other);
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void prepare(uint32_t pass) override;  // takes the glyphs; their page notes that this pass of drawing uses it
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  struct Line;
  std::vector<Line> breakLines(float fontSize) const;
  std::vector<Line> fitLinesIntoArea();  // chooses shownSize_ for this
  void layOut();
  float startOf(const Line& line, float width) const;  // how far from the left it begins in an area of this width
  void forgetGlyphs();
  void cutWithEllipsis(Line& line, float width) const;  // the width counts in font sizes

  std::string text_;
  Font* font_;
  float fontSize_, outlineWidth_ = 0, maxWidth_ = 0;
  Color ownColor_, color_, outlineColor_, shadowColor_;
  TextAlign align_ = TextAlign::Left;
  Vec2 shadowOffset_;  // 0,0: no shadow
  Size area_;

  // What is drawn.
  float shownSize_ = 0;        // the font size, or a smaller one if the text would be too long
  float top_ = 0;              // upper edge of the first line
  std::u32string characters_;  // without spaces
  std::vector<Vec2> pens_;     // where each of them begins on the baseline
  // Taken when the text is first seen: the glyphs of its characters and, with an outline, those of their rims.
  std::vector<Quad> glyphs_;
  GlyphPage* page_ = nullptr;  // on which they lie; null until the text is seen
  uint32_t edition_ = 0;       // of the page, when they were taken; in a later one they are gone
  float pixelsPerUnit_ = 0;    // with which they were drawn
};
