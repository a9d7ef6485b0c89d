// Text on the screen. Its size is right at once after any change, in design units; the glyphs are drawn at the
// resolution of the screen.
#pragma once
#include <string>

#include "platform/scene/node.h"

enum class TextAlign : uint8_t { Left, Center, Right };

class Text : public Node {
 public:
  static constexpr const char* plain = "ui/fonts/DroidSansFallback.ttf";  // small text
  static constexpr const char* brush = "ui/fonts/brush.ttf";              // titles, seals, buttons

  Text() : Text(std::string()) {}
  explicit Text(std::string text, float fontSize = 22, const std::string& font = plain);

  const std::string& text() const { return text_; }
  void setText(std::string text);
  float fontSize() const { return fontSize_; }
  void setFontSize(float size);
  void setFont(const std::string& name);  // an unknown name gives the plain font
  Color color() const { return color_; }
  void setColor(Color color);
  void setOutline(Color color, float width);  // design units; 0 = none
  void setShadow(Color color, Vec2 offset);
  void removeShadow();
  // A fixed area: lines break at its width, alignment counts within it. A width or height of 0 follows the text.
  void setArea(Size area);
  void setAlign(TextAlign align);
  // Text that is wider than this is shown smaller, down to half its size, then cut with "…". 0 = as wide as it is.
  void setMaxWidth(float width);

  static Size measure(std::string_view text, float fontSize, const std::string& font = plain);

 protected:
  std::shared_ptr<Node> copy() const override;
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  void layOut();
  std::string text_, font_;
  float fontSize_;
  Color color_;
};
