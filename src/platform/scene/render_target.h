// Pictures that are drawn while the client runs: the soft view behind a popup, a scratch card.
#pragma once
#include <memory>
#include <vector>

#include "platform/scene/geometry.h"
#include "platform/scene/texture.h"

class Node;

class RenderTarget {
 public:
  // Covers world space from its lower left corner. Null where the graphics card refuses.
  static std::unique_ptr<RenderTarget> create(Size size, float pixelsPerUnit = 1);

  // Draws on top of what is there. The branch is shown as it stands now; it need not be in the running scene. A sprite
  // with Blend::Erase takes away what was drawn before under the clear parts of its picture. Under the opaque parts,
  // and beyond the picture's edges, all stays.
  void draw(Node& branch);
  Frame frame() const;  // for a sprite; it shows every later change, too

 private:
  RenderTarget(Size size, std::shared_ptr<Texture> texture) : size_(size), texture_(std::move(texture)) {}

  Size size_;
  std::shared_ptr<Texture> texture_;
};

// What the branches show now, drawn in this order and out of focus. Empty where the graphics card refuses.
Frame blurredPicture(const std::vector<Node*>& branches);
