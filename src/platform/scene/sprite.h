// A node that shows a picture.
#pragma once
#include <optional>

#include "platform/scene/node.h"
#include "platform/scene/texture.h"

class Sprite : public Node {
 public:
  Sprite() { setAnchor(0.5f, 0.5f); }
  explicit Sprite(const Frame& frame) : Sprite() { setFrame(frame); }
  explicit Sprite(std::string_view picture);  // by name (pictures.h); an unknown one is a fault

  const Frame& frame() const { return frame_; }
  void setFrame(const Frame& frame);  // takes the picture's size, unless a size was set
  void setSize(Size size) override;   // stretches this picture and all later ones
  using Node::setSize;
  void cover(Size area);  // makes this picture and all later ones large enough for the area, in their own shape
  void coverParent();
  void setCaps(const Insets& caps);  // instead of the picture's own (Frame::caps)
  void setFlipped(bool x, bool y);

 protected:
  Sprite(const Sprite&) = default;
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void layOut();
  // Shows these quads, of which the whole picture consists. A class that shows only a part of it changes them.
  virtual void showQuads(Quad* quads, size_t count) { setQuads(quads, count); }

 private:
  Frame frame_;
  std::optional<Insets> caps_;
  std::optional<Size> coveredArea_;
  bool hasOwnSize_ = false, flipX_ = false, flipY_ = false;
};
