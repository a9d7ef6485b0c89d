#include "platform/scene/count_text.h"

std::shared_ptr<Node> CountText::copyWithoutChildren() const { return std::shared_ptr<Node>(new CountText(*this)); }

void CountText::widenBadge() {
  constexpr float margins = 12;
  Node* badge = parent();
  if (!badge) return;
  float width = std::max(badge->height(), this->width() + margins);
  if (badge->width() != width) badge->setSize(width, badge->height());
  if (x() != width / 2) setX(width / 2);
}

void CountText::prepare(uint32_t pass) {
  widenBadge();
  Text::prepare(pass);
}
