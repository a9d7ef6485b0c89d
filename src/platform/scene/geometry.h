// Points, sizes and transforms. Lengths count in the units of layouts or of the world (screen.h), y points up.
#pragma once
#include <algorithm>
#include <cmath>

struct Vec2 {
  float x = 0, y = 0;
  bool operator==(const Vec2&) const = default;
  Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  Vec2 operator*(float f) const { return {x * f, y * f}; }
  float length() const { return std::hypot(x, y); }
};

struct Size {
  float width = 0, height = 0;
  bool operator==(const Size&) const = default;
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;  // x, y: the lower left corner
  bool operator==(const Rect&) const = default;
  float right() const { return x + width; }
  float top() const { return y + height; }
  Vec2 middle() const { return {x + width / 2, y + height / 2}; }
  bool contains(Vec2 p) const { return p.x >= x && p.x <= right() && p.y >= y && p.y <= top(); }
  // Rectangles that only touch do not overlap.
  bool overlaps(const Rect& o) const { return right() > o.x && o.right() > x && top() > o.y && o.top() > y; }
  Rect intersection(const Rect& o) const {
    float left = std::max(x, o.x);
    float bottom = std::max(y, o.y);
    return {left, bottom, std::max(0.f, std::min(right(), o.right()) - left),
            std::max(0.f, std::min(top(), o.top()) - bottom)};
  }
};

struct Insets {
  float left = 0, bottom = 0, right = 0, top = 0;
  bool operator==(const Insets&) const = default;
};

// Moves, turns and scales a point: x' = a x + c y + tx,  y' = b x + d y + ty
struct Transform {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  // The result does what the other one does, and then what this one does.
  Transform operator*(const Transform& o) const {
    return {a * o.a + c * o.b, b * o.a + d * o.b,        a * o.c + c * o.d,
            b * o.c + d * o.d, a * o.tx + c * o.ty + tx, b * o.tx + d * o.ty + ty};
  }
  // The inverse of a transform that flattens everything (a scale of 0) maps to the origin.
  Transform inverse() const {
    float determinant = a * d - b * c;
    if (determinant == 0) return {0, 0, 0, 0, 0, 0};
    float k = 1 / determinant;
    return {d * k, -b * k, -c * k, a * k, (c * ty - d * tx) * k, (b * tx - a * ty) * k};
  }
  // The smallest upright rectangle around the transformed one.
  Rect operator*(const Rect& r) const {
    Vec2 corner = *this * Vec2{r.x, r.y};
    Vec2 lowerEdge{a * r.width, b * r.width};
    Vec2 leftEdge{c * r.height, d * r.height};
    float left = corner.x + std::min(lowerEdge.x, 0.f) + std::min(leftEdge.x, 0.f);
    float bottom = corner.y + std::min(lowerEdge.y, 0.f) + std::min(leftEdge.y, 0.f);
    return {left, bottom, std::fabs(lowerEdge.x) + std::fabs(leftEdge.x),
            std::fabs(lowerEdge.y) + std::fabs(leftEdge.y)};
  }
};
