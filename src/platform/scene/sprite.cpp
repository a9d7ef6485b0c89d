#include "platform/scene/sprite.h"

#include "platform/core/fault.h"
#include "platform/scene/pictures.h"

Sprite::Sprite(std::string_view picture) : Sprite(Pictures::find(picture)) {
  if (!frame_) reportFault("no picture named " + std::string(picture));
}

std::shared_ptr<Node> Sprite::copy() const { return std::shared_ptr<Node>(new Sprite(*this)); }

void Sprite::setFrame(const Frame& frame) {
  frame_ = frame;
  setTexture(frame.texture);
  if (covered_) return cover(*covered_);
  if (!hasOwnSize_) Node::setSize(frame.size);
  layOut();
}

void Sprite::setSize(Size size) {
  hasOwnSize_ = true;
  covered_.reset();
  Node::setSize(size);
  layOut();
}

void Sprite::cover(Size area) {
  Size own = frame_.size;
  float k = own.width > 0 ? std::max(area.width / own.width, area.height / own.height) : 0;
  setSize({own.width * k, own.height * k});
  covered_ = area;
}

void Sprite::coverParent() {
  const Size area = parent()->size();
  cover(area);
  setPosition(area.width * anchor().x, area.height * anchor().y);
}

void Sprite::setCaps(const Insets& caps) {
  caps_ = caps;
  layOut();
}

void Sprite::setFlipped(bool x, bool y) {
  flipX_ = x;
  flipY_ = y;
  layOut();
}

namespace {

// Where a picture is cut along one axis: in the node, and in pixels of the picture.
struct Cuts {
  float place[4], pixel[4];
  int count;
};

// A picture of length `own` in a node of `length`; `before` and `after` are its caps.
Cuts cut(float length, float own, float pixels, float margin, float before, float after) {
  float pixelsPerUnit = pixels / (own + 2 * margin);
  if (before + after <= 0 || own <= 0) {
    float stretched = own > 0 ? margin * length / own : 0;
    return {{-stretched, length + stretched}, {0, pixels}, 2};
  }
  // The caps keep their size, unless the node is smaller than both together.
  before = std::min(before, own);
  after = std::min(after, own - before);
  float shrink = std::min(1.f, length / (before + after));
  return {{-margin * shrink, before * shrink, length - after * shrink, length + margin * shrink},
          {0, (margin + before) * pixelsPerUnit, pixels - (margin + after) * pixelsPerUnit, pixels},
          4};
}

}  // namespace

void Sprite::layOut() {
  if (!frame_) return show(nullptr, 0);
  const Insets& caps = caps_ ? *caps_ : frame_.caps;
  const Rect& pixels = frame_.pixels;
  const Texture& texture = *frame_.texture;
  Cuts x = cut(width(), frame_.size.width, pixels.width, frame_.margin, caps.left, caps.right);
  Cuts y = cut(height(), frame_.size.height, pixels.height, frame_.margin, caps.bottom, caps.top);

  Quad quads[9];
  size_t count = 0;
  for (int j = 0; j + 1 < y.count; ++j) {
    for (int i = 0; i + 1 < x.count; ++i) {
      Quad& q = quads[count++];
      q = {x.place[i],
           y.place[j],
           x.place[i + 1] - x.place[i],
           y.place[j + 1] - y.place[j],
           texture.u(pixels.x + x.pixel[i]),
           texture.v(pixels.top() - y.pixel[j + 1]),
           texture.u(pixels.x + x.pixel[i + 1]),
           texture.v(pixels.top() - y.pixel[j])};

      if (flipX_) {
        q.x = width() - q.x - q.width;
        std::swap(q.u0, q.u1);
      }
      if (flipY_) {
        q.y = height() - q.y - q.height;
        std::swap(q.v0, q.v1);
      }
    }
  }

  show(quads, count);
}
