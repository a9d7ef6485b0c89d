#include "platform/scene/panel.h"

#include "platform/scene/corners.h"
#include "platform/scene/texture.h"

std::shared_ptr<Node> Panel::copy() const { return std::shared_ptr<Node>(new Panel(*this)); }

void Panel::setBackground(Color color, int opacity) {
  color_ = color;
  opacity_ = uint8_t(std::clamp(opacity, 0, 255));
  setTexture(opacity_ ? Texture::white() : nullptr);
  willWriteQuads(opacity_ ? 1 : 0);
}

void Panel::writeQuads(Vertex* out, const Transform& m, uint32_t color) {
  constexpr uint16_t middle = 32768;  // of the white texture
  const Quad whole{0, 0, width(), height(), middle, middle, middle, middle};
  writeCorners(out, whole, m, partColor(color, color_, float(opacity_) / 255));
}

void Panel::setSize(Size size) {
  Size before = this->size();
  if (size == before) return;
  Node::setSize(size);

  float dx = size.width - before.width;
  float dy = size.height - before.height;
  for (auto& [name, edges] : pins_) {
    Node* child = this->child(name);
    if (!child) continue;
    Size grown = child->size();
    Vec2 at = child->position();
    Vec2 anchor = child->anchor();

    // Moves or stretches the child along one axis, on which the panel has grown by `more`. Places count from the edge
    // `near`; `part` is the child's anchor.
    auto follow = [edges](Pin near, Pin far, float more, float part, float& place, float& length) {
      const bool isNear = edges & int(near);
      const bool isFar = edges & int(far);
      if (isNear && isFar) {
        length += more;
        place += more * part;
      } else if (isFar) {
        place += more;
      } else if (!isNear) {
        place += more / 2;
      }
    };

    follow(Pin::Left, Pin::Right, dx, anchor.x, at.x, grown.width);
    follow(Pin::Bottom, Pin::Top, dy, anchor.y, at.y, grown.height);
    child->setPosition(at);
    if (grown != child->size()) child->setSize(grown);
  }

  place();
}

void Panel::arrange(Arrange how, float gap, float edge) {
  arrange_ = how;
  gap_ = gap;
  edge_ = edge;
  place();
}

float Panel::columnHeight() const {
  float height = 2 * edge_;
  for (auto& child : children())
    if (child->isVisible()) height += child->height() * child->scaleY() + (height > 2 * edge_ ? gap_ : 0);
  return height;
}

void Panel::pin(Node& child, int edges) { pins_.emplace_back(child.name(), edges); }

bool Panel::isPinned(const Node& child) const {
  return std::ranges::any_of(pins_, [&](const auto& pin) { return pin.first == child.name(); });
}

void Panel::place() {
  if (arrange_ == Arrange::None) return;

  float x = edge_;
  float top = height() - edge_;
  float lineHeight = 0;
  for (auto& child : children()) {
    if (!child->isVisible()) continue;
    float w = child->width() * child->scaleX();
    float h = child->height() * child->scaleY();
    if (arrange_ == Arrange::Grid && x > edge_ && x + w > width() - edge_ + 0.5f) {
      x = edge_;
      top -= lineHeight + gap_;
      lineHeight = 0;
    }

    // Rows are centred in height, columns in width.
    float left = arrange_ == Arrange::Column ? (width() - w) / 2 : x;
    float bottom = arrange_ == Arrange::Row ? (height() - h) / 2 : top - h;
    child->setPosition(left + w * child->anchor().x, bottom + h * child->anchor().y);

    if (arrange_ == Arrange::Column) {
      top -= h + gap_;
    } else {
      x += w + gap_;
      lineHeight = std::max(lineHeight, h);
    }
  }
}
