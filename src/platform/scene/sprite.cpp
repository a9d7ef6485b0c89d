#include "platform/scene/sprite.h"

#include "platform/core/fault.h"
#include "platform/scene/pictures.h"

Sprite::Sprite(std::string_view picture) : Sprite(Pictures::find(picture)) {
  if (!frame_) reportFault("no picture named " + std::string(picture));
}

std::shared_ptr<Node> Sprite::copyWithoutChildren() const { return std::shared_ptr<Node>(new Sprite(*this)); }

void Sprite::setFrame(const Frame& frame) {
  frame_ = frame;
  setTexture(frame.texture);
  if (coveredArea_) return cover(*coveredArea_);
  if (!hasOwnSize_) Node::setSize(frame.size);
  layOut();
}

void Sprite::setSize(Size size) {
  hasOwnSize_ = true;
  coveredArea_.reset();
  Node::setSize(size);
  layOut();
}

void Sprite::cover(Size area) {
  const Size picture = frame_.size;
  const float scale = picture.width > 0 ? std::max(area.width / picture.width, area.height / picture.height) : 0;
  setSize({picture.width * scale, picture.height * scale});
  coveredArea_ = area;  // after setSize(), which forgets it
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

// Where a picture is cut along one axis, its ends included: places in the node, and in pixels of the picture.
struct Cuts {
  float place[4], pixel[4];
  int count;
};

// Cuts a picture that has the length `pictureLength` by itself, and `nodeLength` in the node. Its caps are `firstCap` and
// `lastCap`.
Cuts cut(float nodeLength, float pictureLength, float pixels, float margin, float firstCap, float lastCap) {
  const float pixelsPerUnit = pixels / (pictureLength + 2 * margin);
  if (firstCap + lastCap <= 0 || pictureLength <= 0) {
    const float stretchedMargin = pictureLength > 0 ? margin * nodeLength / pictureLength : 0;
    return {{-stretchedMargin, nodeLength + stretchedMargin}, {0, pixels}, 2};
  }
  // The caps keep their size, unless the node is smaller than both together.
  firstCap = std::min(firstCap, pictureLength);
  lastCap = std::min(lastCap, pictureLength - firstCap);
  const float shrink = std::min(1.f, nodeLength / (firstCap + lastCap));
  return {{-margin * shrink, firstCap * shrink, nodeLength - lastCap * shrink, nodeLength + margin * shrink},
          {0, (margin + firstCap) * pixelsPerUnit, pixels - (margin + lastCap) * pixelsPerUnit, pixels},
          4};
}

}  // namespace

void Sprite::layOut() {
  if (!frame_) return showQuads(nullptr, 0);
  const Insets& caps = caps_ ? *caps_ : frame_.caps;
  const Rect& pixels = frame_.pixels;
  const Texture& texture = *frame_.texture;
  Cuts x = cut(width(), frame_.size.width, pixels.width, frame_.margin, caps.left, caps.right);
  Cuts y = cut(height(), frame_.size.height, pixels.height, frame_.margin, caps.bottom, caps.top);

  Quad quads[9];
  size_t count = 0;
  for (int row = 0; row + 1 < y.count; ++row) {
    for (int column = 0; column + 1 < x.count; ++column) {
      Quad& q = quads[count];
      ++count;
      q = {x.place[column],
           y.place[row],
           x.place[column + 1] - x.place[column],
           y.place[row + 1] - y.place[row],
           texture.u(pixels.x + x.pixel[column]),
           texture.v(pixels.top() - y.pixel[row + 1]),
           texture.u(pixels.x + x.pixel[column + 1]),
           texture.v(pixels.top() - y.pixel[row])};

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

  showQuads(quads, count);
}
