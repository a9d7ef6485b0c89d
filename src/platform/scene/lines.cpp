#include "platform/scene/lines.h"

#include "platform/scene/texture.h"

std::shared_ptr<Node> Lines::copyWithoutChildren() const { return std::shared_ptr<Node>(new Lines(*this)); }

void Lines::add(Vec2 from, Vec2 to, float halfWidth, Color color) {
  lines_.push_back({from, to, halfWidth, color});
  setTexture(Texture::white());
  willWriteQuads(lines_.size());
}

void Lines::writeQuads(Vertex* out, const Transform& world, uint32_t nodeColor) {
  constexpr uint16_t middle = 32768;  // of the white texture
  for (const Line& line : lines_) {
    const Vec2 along = line.to - line.from;
    const float length = along.length();
    // From the middle of the line to its left edge.
    const Vec2 side = length > 0 ? Vec2{-along.y, along.x} * (line.halfWidth / length) : Vec2{};
    uint32_t color = partColor(nodeColor, line.color);
    for (Vec2 corner : {line.from - side, line.to - side, line.from + side, line.to + side}) {
      const Vec2 place = world * corner;
      *out = {place.x, place.y, middle, middle, color};
      ++out;
    }
  }
}
