// How pieces of pictures come to lie on the screen: those of nodes, of figures, of particles.
#pragma once
#include "platform/scene/node.h"
#include "platform/scene/texture.h"

// The direction "right" after a counterclockwise turn: cosine and sine of degrees, exact at right angles and several
// times faster than the general functions.
inline Vec2 direction(float degrees) {
  // The nearest right angle, and the series of sine and cosine for the rest, which is 45 degrees at most.
  int quarters = int(degrees * (1 / 90.f) + (degrees < 0 ? -0.5f : 0.5f));
  float rest = (degrees - float(quarters) * 90) * 0.017453292f;  // in radians
  float square = rest * rest;
  float sine = rest * (1 + square * (-1 / 6.f + square * (1 / 120.f + square * (-1 / 5040.f))));
  float cosine = 1 + square * (-1 / 2.f + square * (1 / 24.f + square * (-1 / 720.f + square * (1 / 40320.f))));
  if (quarters & 1) std::swap(sine, cosine);
  return {(quarters + 1) & 2 ? -cosine : cosine, quarters & 2 ? -sine : sine};
}

// The transform that scales, then turns clockwise, and then moves to `at`.
inline Transform placement(Vec2 at, float degrees, Vec2 scale) {
  Vec2 right = direction(-degrees);
  return {right.x * scale.x, right.y * scale.x, -right.y * scale.y, right.x * scale.y, at.x, at.y};
}

// Shows these pixels of the texture at `place`.
inline Quad quadOf(const Texture& texture, const Rect& pixels, const Rect& place) {
  return {place.x,
          place.y,
          place.width,
          place.height,
          texture.u(pixels.x),
          texture.v(pixels.y),
          texture.u(pixels.right()),
          texture.v(pixels.top())};
}

// Writes the quad's four corners in the order of Node::writeQuads().
inline void writeCorners(Vertex* v, const Quad& q, const Transform& m, uint32_t color) {
  float x = m.a * q.x + m.c * q.y + m.tx;
  float y = m.b * q.x + m.d * q.y + m.ty;
  float rightX = m.a * q.width;  // the lower edge, from left to right
  float rightY = m.b * q.width;
  float upX = m.c * q.height;  // the left edge, upwards
  float upY = m.d * q.height;
  v[0] = {x, y, q.u0, q.v1, color};
  v[1] = {x + rightX, y + rightY, q.u1, q.v1, color};
  v[2] = {x + upX, y + upY, q.u0, q.v0, color};
  v[3] = {x + rightX + upX, y + rightY + upY, q.u1, q.v0, color};
}
