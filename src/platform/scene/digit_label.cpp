#include "platform/scene/digit_label.h"

#include "platform/scene/corners.h"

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
    int cellCount = int(strip_.size.width / cell_.width + 0.5f);
    for (size_t i = 0; i < text_.size(); ++i) {
      int cell = text_[i] - firstCharacter_;
      if (cell < 0 || cell >= cellCount) continue;
      const Rect place{float(i) * cell_.width, 0, cell_.width, cell_.height};
      const Rect digit{float(cell) * cell_.width, 0, cell_.width, cell_.height};
      quads.push_back(quadOf(*strip_.texture, strip_.pixelsOf(digit), place));
    }
  }

  setQuads(quads.data(), quads.size());
}
