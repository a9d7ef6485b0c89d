#include "platform/scene/digit_label.h"

DigitLabel::DigitLabel(const Frame& strip, Size cell, std::string text) : DigitLabel() {
  setStrip(strip, cell);
  setText(std::move(text));
}

std::shared_ptr<Node> DigitLabel::copy() const { return std::shared_ptr<Node>(new DigitLabel(*this)); }

void DigitLabel::setStrip(const Frame& strip, Size cell, char first) {
  strip_ = strip;
  cell_ = cell;
  first_ = first;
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
    float pixelsPerUnit = strip_.pixels.width / (strip_.size.width + 2 * strip_.margin);
    int cells = int(strip_.size.width / cell_.width + 0.5f);
    const Texture& texture = *strip_.texture;
    float top = strip_.pixels.y + strip_.margin * pixelsPerUnit;
    for (size_t i = 0; i < text_.size(); ++i) {
      int cell = text_[i] - first_;
      if (cell < 0 || cell >= cells) continue;
      float left = strip_.pixels.x + (strip_.margin + float(cell) * cell_.width) * pixelsPerUnit;
      quads.push_back({float(i) * cell_.width, 0, cell_.width, cell_.height, texture.u(left), texture.v(top),
                       texture.u(left + cell_.width * pixelsPerUnit), texture.v(top + cell_.height * pixelsPerUnit)});
    }
  }

  setQuads(quads.data(), quads.size());
}
