// A number whose digits are pictures: cells of equal size, side by side in one picture, the strip. It begins with "0".
#pragma once
#include <string>

#include "platform/scene/node.h"
#include "platform/scene/texture.h"

class DigitLabel : public Node {
 public:
  DigitLabel() { setAnchor(0.5f, 0.5f); }
  DigitLabel(const Frame& strip, Size cell, std::string text = {});

  void setStrip(const Frame& strip, Size cell, char firstCharacter = '0');  // what the first cell shows
  const std::string& text() const { return text_; }
  void setText(std::string text);  // characters that the strip lacks leave a gap

 protected:
  DigitLabel(const DigitLabel&) = default;
  std::shared_ptr<Node> copyWithoutChildren() const override;

 private:
  void layOut();
  Frame strip_;
  Size cell_;
  char firstCharacter_ = '0';
  std::string text_;
};
