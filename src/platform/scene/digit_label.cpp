#include "platform/scene/digit_label.h"

DigitLabel::DigitLabel(const Frame& strip, Size cell, std::string text) : DigitLabel() {
  setStrip(strip, cell);
  setText(std::move(text));
}

std::shared_ptr<Node> DigitLabel::copyWithoutChildren() const { return std::shared_ptr<Node>(new DigitLabel(*this)); }

void DigitLabel::setStrip(const Frame& strip, Size cell, char firstCharacter) {
  strip_ = strip;
  cell_ = cell;
  firstCharacter_ = firstCharacter;
  setTexture(strip.texture);
  layOut();
}

void DigitLabel::setText(std::string text) {
  text_ = std::move(text);
  layOut();
}

void DigitLabel::layOut() {
  setSize(cell_.width * float(text_.size()), cell_.height);
  std::vector<Quad> quads;
  if (strip_ && cell_.width > 0) {
    // The strip's pixels include its margins, its size doesn't.
    float pixelsPerUnit = strip_.pixels.width / (strip_.size.width + 2 * strip_.margin);
    int cellCount = int(strip_.size.width / cell_.width + 0.5f);
    const Texture& texture = *strip_.texture;
    float top = strip_.pixels.y + strip_.margin * pixelsPerUnit;
    float bottom = top + cell_.height * pixelsPerUnit;
    for (size_t i = 0; i < text_.size(); ++i) {
      int cell = text_[i] - firstCharacter_;
      if (cell < 0 || cell >= cellCount) continue;
      float left = strip_.pixels.x + (strip_.margin + float(cell) * cell_.width) * pixelsPerUnit;
      float right = left + cell_.width * pixelsPerUnit;
      quads.push_back({float(i) * cell_.width, 0, cell_.width, cell_.height,  // where the digit is shown
                       texture.u(left), texture.v(top), texture.u(right), texture.v(bottom)});
    }
  }

  setQuads(quads.data(), quads.size());
}
