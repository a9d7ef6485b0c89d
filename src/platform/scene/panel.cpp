#include "platform/scene/panel.h"

#include "platform/scene/corners.h"
#include "platform/scene/texture.h"

std::shared_ptr<Node> Panel::copyWithoutChildren() const { return std::shared_ptr<Node>(new Panel(*this)); }

void Panel::setBackground(Color color, int opacity) {
  color_ = color;
  opacity_ = uint8_t(std::clamp(opacity, 0, 255));
  setTexture(opacity_ ? Texture::white() : nullptr);
  willWriteQuads(opacity_ ? 1 : 0);
}

void Panel::writeQuads(Vertex* out, const Transform& world, uint32_t color) {
  constexpr uint16_t middle = 32768;  // of the white texture
  const Quad whole{0, 0, width(), height(), middle, middle, middle, middle};
  writeCorners(out, whole, world, partColor(color, color_, float(opacity_) / 255));
}

void Panel::setSize(Size size) {
  Size before = this->size();
  if (size == before) return;
  Node::setSize(size);

  const float widthGrown = size.width - before.width;
  const float heightGrown = size.height - before.height;
  for (auto& [name, edges] : pins_) {
    Node* child = this->child(name);
    if (!child) continue;
    Size newSize = child->size();
    Vec2 newPosition = child->position();

    // Moves or stretches the child along one axis, on which the panel has grown by `grown`. Positions count from the
    // edge `near`.
    auto follow = [edges](Pin near, Pin far, float grown, float anchor, float& position, float& length) {
      const bool isPinnedNear = edges & int(near);
      const bool isPinnedFar = edges & int(far);
      if (isPinnedNear && isPinnedFar) {
        length += grown;
        position += grown * anchor;
      } else if (isPinnedFar) {
        position += grown;
      } else if (!isPinnedNear) {
        position += grown / 2;
      }
    };

    follow(Pin::Left, Pin::Right, widthGrown, child->anchor().x, newPosition.x, newSize.width);
    follow(Pin::Bottom, Pin::Top, heightGrown, child->anchor().y, newPosition.y, newSize.height);
    child->setPosition(newPosition);
    if (newSize != child->size()) child->setSize(newSize);
  }

  arrange();
}

void Panel::arrange(Arrange how, float gap, float padding) {
  arrangement_ = how;
  gap_ = gap;
  padding_ = padding;
  arrange();
}

float Panel::columnHeight() const {
  const float empty = 2 * padding_;
  float height = empty;
  for (auto& child : children()) {
    if (!child->isVisible()) continue;
    const float gap = height > empty ? gap_ : 0;  // none above the first one
    height += child->height() * child->scaleY() + gap;
  }
  return height;
}

void Panel::pin(Node& child, int edges) { pins_.emplace_back(child.name(), edges); }

bool Panel::isPinned(const Node& child) const {
  return std::ranges::any_of(pins_, [&](const auto& pin) { return pin.first == child.name(); });
}

void Panel::arrange() {
  if (arrangement_ == Arrange::None) return;

  float x = padding_;
  float top = height() - padding_;
  float lineHeight = 0;
  for (auto& child : children()) {
    if (!child->isVisible()) continue;
    float w = child->width() * child->scaleX();
    float h = child->height() * child->scaleY();
    const bool isLineFull = x > padding_ && x + w > width() - padding_ + 0.5f;
    if (arrangement_ == Arrange::Grid && isLineFull) {
      x = padding_;
      top -= lineHeight + gap_;
      lineHeight = 0;
    }

    // Rows are centred in height, columns in width.
    float left = arrangement_ == Arrange::Column ? (width() - w) / 2 : x;
    float bottom = arrangement_ == Arrange::Row ? (height() - h) / 2 : top - h;
    child->setPosition(left + w * child->anchor().x, bottom + h * child->anchor().y);

    if (arrangement_ == Arrange::Column) {
      top -= h + gap_;
    } else {
      x += w + gap_;
      lineHeight = std::max(lineHeight, h);
    }
  }
}
