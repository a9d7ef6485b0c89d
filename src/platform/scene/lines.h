// Straight lines between points.
#pragma once
#include <vector>

#include "platform/scene/node.h"

class Lines : public Node {
 public:
  void add(Vec2 from, Vec2 to, float halfWidth, Color color);

 protected:
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  struct Line {
    Vec2 from, to;
    float halfWidth;
    Color color;
  };
  std::vector<Line> lines_;
};
