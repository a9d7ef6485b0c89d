// A node that shows a picture.
#pragma once
#include <optional>

#include "platform/scene/node.h"
#include "platform/scene/texture.h"

class Sprite : public Node {
 public:
  Sprite() { setAnchor(0.5f, 0.5f); }
  explicit Sprite(const Frame& frame) : Sprite() { setFrame(frame); }
  explicit Sprite(std::string_view picture);  // by name; a fault when there is none

  const Frame& frame() const { return frame_; }
  void setFrame(const Frame& frame);  // takes the picture's size, unless a size was set
  void setSize(Size size) override;   // stretches the picture from now on
  using Node::setSize;
  void cover(Size area);  // fills the area and keeps the picture's shape, also that of the next one
  void coverParent();
  // The parts of the picture's edge that keep their size when it is stretched, in design units.
  void setCaps(const Insets& caps);
  void setFlipped(bool x, bool y);

 protected:
  Sprite(const Sprite&) = default;
  std::shared_ptr<Node> copy() const override;
  void layOut();
  // What the sprite consists of, for kinds that show a part of it.
  virtual void show(Quad* quads, size_t count) { setQuads(quads, count); }

 private:
  Frame frame_;
  std::optional<Insets> caps_;
  std::optional<Size> covered_;
  bool sized_ = false, flipX_ = false, flipY_ = false;
};
