// How pieces of pictures come to lie on the screen: those of nodes, of figures, of particles.
#pragma once
#include "platform/scene/node.h"

// The direction "right" after a counterclockwise turn: cosine and sine of degrees, exact at right angles and several
// times faster than the general functions.
inline Vec2 direction(float degrees) {
  int quarter = int(degrees * (1 / 90.f) + (degrees < 0 ? -0.5f : 0.5f));
  float r = (degrees - float(quarter) * 90) * 0.017453292f;
  float q = r * r;
  float s = r * (1 + q * (-1 / 6.f + q * (1 / 120.f + q * (-1 / 5040.f))));
  float c = 1 + q * (-1 / 2.f + q * (1 / 24.f + q * (-1 / 720.f + q * (1 / 40320.f))));
  if (quarter & 1) std::swap(s, c);
  return {(quarter + 1) & 2 ? -c : c, quarter & 2 ? -s : s};
}

// The transform that scales, then turns clockwise, and then moves to `at`.
inline Transform placed(Vec2 at, float degrees, Vec2 scale) {
  Vec2 right = direction(-degrees);
  return {right.x * scale.x, right.y * scale.x, -right.y * scale.y, right.x * scale.y, at.x, at.y};
}

// Writes the quad's four corners in the order of Node::writeQuads().
inline void writeCorners(Vertex* v, const Quad& q, const Transform& m, uint32_t color) {
  float x = m.a * q.x + m.c * q.y + m.tx;
  float y = m.b * q.x + m.d * q.y + m.ty;
  float rx = m.a * q.width;
  float ry = m.b * q.width;
  float ux = m.c * q.height;
  float uy = m.d * q.height;
  v[0] = {x, y, q.u0, q.v1, color};
  v[1] = {x + rx, y + ry, q.u1, q.v1, color};
  v[2] = {x + ux, y + uy, q.u0, q.v0, color};
  v[3] = {x + rx + ux, y + ry + uy, q.u1, q.v0, color};
}
