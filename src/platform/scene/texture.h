// A picture on the graphics card. Nodes share it; it is freed with the last of them and the texture cache.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/scene/geometry.h"
#include "platform/scene/image.h"

class Texture : public std::enable_shared_from_this<Texture> {
 public:
  static std::shared_ptr<Texture> from(const Image& image);
  static std::shared_ptr<Texture> empty(int width, int height);    // takes no memory until it gets something to show
  static std::shared_ptr<Texture> letters(int width, int height);  // the same for white of any opacity
  // For many pictures, one below the other: of this height, but with memory only for the rows that have been taken.
  static std::shared_ptr<Texture> page(int height);
  static std::shared_ptr<Texture> white();  // one for all plain colours
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  int width() const { return width_; }  // pixels
  int height() const { return height_; }
  uint32_t id() const { return id_; }              // the graphics library's
  const std::string& key() const { return key_; }  // under which the texture cache holds it; else empty
  void setKey(const std::string& key) { key_ = key; }
  void write(int x, int y, const Image& part, int firstRow, int rows);
  void write(int x, int y, const Image& part) { write(x, y, part, 0, part.height); }
  void setNearest();                   // hard pixels when enlarged
  void takeRows(int width, int rows);  // of a page; its first picture decides the width

  // For the renderer: height() as a multiple of the rows that there are.
  float stretch() const { return float(height_) / float(rows_); }

  // What belongs at that place: made by the worker (worker.h), and made again when the graphics card has lost it. The
  // worker begins with the next picture of the screen, so that nothing is painted where nobody looks.
  void fill(int x, int y, std::function<Image()> make);
  void fillNow();
  static void fillAll();
  void onFilled(bool successfully);
  bool isFilled() const { return awaited_ == 0 && asked_ == parts_.size(); }
  bool isBroken() const { return broken_; }  // its file turned out to be damaged

  // When textures take more than a cheap phone can spare, or than `wanted` bytes, single pictures that haven't been
  // drawn for ten seconds give their memory back, the oldest first. The worker makes them again when they are needed:
  // screens that were closed keep their widgets, not their landscapes. Pages of many pictures stay.
  void beDrawn();
  static void restUnused();
  static void restUnused(int64_t wanted);
  int64_t bytes() const { return isResting_ ? 0 : int64_t(width_) * rows_ * (holdsLetters_ ? 2 : 4); }
  static int64_t memory();  // bytes of all textures

  // What is drawn in the call goes into the texture. False where the graphics card refuses.
  bool drawInto(const std::function<void()>& draw);
  static bool takeChanges();  // whether any texture has changed since the last call

  // A phone may take all textures away while the app sleeps. What was drawn by the client can't be made again, so it is
  // saved before.
  void setSaved() { isSaved_ = true; }
  static void saveAll();
  static void renewAll();  // in the new graphics context

  uint16_t u(float x) const { return uint16_t(std::lround(x / float(width_) * 65535)); }
  uint16_t v(float y) const { return uint16_t(std::lround(y / float(height_) * 65535)); }

 private:
  struct Part {
    int x, y;
    std::function<Image()> make;
  };
  Texture(int width, int height, const void* pixels);
  void create(const void* pixels);
  void ask(const Part& part);
  void rest();
  void wake();
  void makeReady();
  void grow();
  int width_, height_;
  int rows_, rowsTaken_;  // that have memory, and that need it
  uint32_t id_ = 0;
  std::string key_;
  std::vector<Part> parts_;
  size_t asked_ = 0;  // of the parts, the first ones
  int awaited_ = 0;   // parts that the worker still makes
  bool broken_ = false, nearest_ = false, isSaved_ = false;
  bool isResting_ = false, holdsLetters_ = false;
  double drawnAt_ = 0;  // s, by the clock
  Image saved_;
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
