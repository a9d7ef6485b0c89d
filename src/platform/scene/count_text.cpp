#include "platform/scene/count_text.h"

std::shared_ptr<Node> CountText::copy() const { return std::shared_ptr<Node>(new CountText(*this)); }

void CountText::fitGround() {
  constexpr float margins = 12;
  Node* ground = parent();
  if (!ground) return;
  float width = std::max(ground->height(), this->width() + margins);
  if (ground->width() != width) ground->setSize(width, ground->height());
  if (x() != width / 2) setX(width / 2);
}

void CountText::prepare(uint32_t pass) {
  fitGround();
  Text::prepare(pass);
}
