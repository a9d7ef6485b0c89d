// A picture on the graphics card. Nodes share it; it is freed with the last of them and the texture cache.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "platform/scene/geometry.h"

// Pixels in memory: premultiplied RGBA, top row first.
struct Image {
  int width = 0, height = 0;
  std::unique_ptr<uint32_t[]> pixels;

  Image() = default;
  Image(int w, int h) : width(w), height(h), pixels(new uint32_t[size_t(w) * size_t(h)]()) {}
  explicit operator bool() const { return pixels != nullptr; }
  uint32_t* row(int y) const { return pixels.get() + size_t(y) * size_t(width); }
};

class Texture {
 public:
  static std::shared_ptr<Texture> from(const Image& image);
  static std::shared_ptr<Texture> empty(int width, int height);
  static std::shared_ptr<Texture> white();  // one for all plain colours
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  int width() const { return width_; }  // pixels
  int height() const { return height_; }
  uint32_t id() const { return id_; }  // the graphics library's
  void write(int x, int y, const Image& part);
  void setNearest();  // hard pixels when enlarged

  uint16_t u(float x) const { return uint16_t(std::lround(x / float(width_) * 65535)); }
  uint16_t v(float y) const { return uint16_t(std::lround(y / float(height_) * 65535)); }

 private:
  Texture(int width, int height, const void* pixels);
  int width_, height_;
  uint32_t id_ = 0;
};

// A part of a texture with its size on the canvas. The painted part may reach beyond the size (shadows).
struct Frame {
  std::shared_ptr<Texture> texture;
  Rect pixels;       // in the texture, y down, with the margin
  Size size;         // design units, without the margin
  float margin = 0;  // design units on each side
  Insets caps;       // how a picture made to be stretched is cut, when the caller doesn't say
  explicit operator bool() const { return texture != nullptr; }
};

// The three effects that screens use.
struct ShaderEffect {
  enum Kind : uint8_t { Outline, Brightness, Blur } kind;
  float values[4];  // Outline: r, g, b, radius. Brightness: factors. Blur: radius in pixels.
};
