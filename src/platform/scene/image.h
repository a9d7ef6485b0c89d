// Pixels in memory: premultiplied RGBA, top row first.
#pragma once
#include <cstdint>
#include <memory>

struct Image {
  int width = 0, height = 0;
  std::unique_ptr<uint32_t[]> pixels;

  Image() = default;
  Image(int w, int h) : width(w), height(h), pixels(new uint32_t[size_t(w) * size_t(h)]()) {}
  explicit operator bool() const { return pixels != nullptr; }
  uint32_t* row(int y) const { return pixels.get() + size_t(y) * size_t(width); }
};
