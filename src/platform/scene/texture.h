// A picture on the graphics card. Nodes share it, and so may many small pictures, each on a part of it. It is freed
// with the last of its nodes, unless the texture cache (pictures.h) holds it.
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
  // Takes no memory until it gets something to show.
  static std::shared_ptr<Texture> empty(int width, int height);
  // An empty texture that can hold only white letters, in half the memory.
  static std::shared_ptr<Texture> letters(int width, int height);
  // A page that many pictures share. It has memory only for the rows that are in use.
  static std::shared_ptr<Texture> page(int height);
  static std::shared_ptr<Texture> white();  // a single one, with which all plain colours are drawn
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  int width() const { return width_; }  // pixels
  int height() const { return height_; }
  // How many rows of pixels have memory on the card: none while the texture is unloaded, and of a page only those that
  // are in use.
  int rows() const { return rows_; }
  uint32_t id() const { return id_; }  // the graphics library's
  // The name under which the texture cache holds it; empty if it doesn't.
  const std::string& key() const { return key_; }
  void setKey(const std::string& key) { key_ = key; }

  // Writes `rows` rows of a picture whose upper left corner belongs at x, y. The second one writes all of it.
  void write(int x, int y, const Image& part, int firstRow, int rows);
  void write(int x, int y, const Image& part) { write(x, y, part, 0, part.height); }
  void showHardPixels();  // enlarged, it shows its pixels as squares instead of mixing them
  // Gives a page memory for this many rows, from the top. The first call decides its width.
  void reserveRows(int width, int rows);

  // Says which picture belongs at that place. A worker (worker.h) makes it once it is ordered, and makes it again when
  // the graphics card has lost it.
  void addPart(int x, int y, std::function<Image()> make);
  void orderParts();            // those of this texture, at once
  static void orderAllParts();  // those of all textures; done before each frame is drawn
  bool isFilled() const { return partsInWork_ == 0 && partsOrdered_ == parts_.size(); }  // all parts are there
  bool isBroken() const { return isBroken_; }  // its file turned out to be damaged

  // Frees the memory of pictures that haven't been drawn for ten seconds, the oldest first, until all textures together
  // take no more than `most` bytes, or than a cheap phone can spare. A picture that is shown again is made again. So a
  // screen that was closed can keep its widgets without keeping its large pictures. Pages that pictures share stay.
  static void unloadUnused();
  static void unloadUnused(int64_t most);
  void prepareToDraw();  // to be called before each use, so that the texture is loaded and counts as used
  int64_t bytes() const { return int64_t(width_) * rows_ * (holdsLetters_ ? 2 : 4); }
  static int64_t memory();  // bytes of all textures

  // What `draw` draws goes into the texture. False where the graphics card refuses.
  bool drawInto(const std::function<void()>& draw);
  static bool takeChanges();  // whether any texture has changed since the last call

  // A phone may take all textures away while the app sleeps. Those that nobody can make again, since the client has
  // drawn them bit by bit, are saved before.
  void saveInSleep() { isSavedInSleep_ = true; }
  static void saveAll();
  static void renewAll();  // makes them again in the new graphics context

  // A place in pixels as a part of 65535, as vertices give it (Vertex).
  uint16_t u(float x) const { return uint16_t(std::lround(x / float(width_) * 65535)); }
  uint16_t v(float y) const { return uint16_t(std::lround(y / float(height_) * 65535)); }

 private:
  struct Part {
    int x, y;
    std::function<Image()> make;
  };
  Texture(int width, int height, const void* pixels);
  void create(const void* pixels);
  void order(const Part& part);  // from a worker
  void onMade(bool successfully);
  void load();  // makes sure that all rows that are needed have memory
  void unload();

  int width_, height_;
  int rows_ = 0, rowsNeeded_;  // how many have memory, and how many should have it
  uint32_t id_ = 0;
  std::string key_;
  std::vector<Part> parts_;
  size_t partsOrdered_ = 0;  // how many, from the first one on
  int partsInWork_ = 0;      // how many of these workers still make
  bool isBroken_ = false, hasHardPixels_ = false, isSavedInSleep_ = false, holdsLetters_ = false;
  double drawnAt_ = 0;  // Clock::secondsAwake() when it was last drawn
  Image saved_;
};

// A picture as a part of a texture, and its size in units. What is painted may reach beyond that size on all sides, as
// shadows do: that is the margin. The caps are edges that keep their size when the picture is stretched; a sprite may
// have caps of its own instead.
struct Frame {
  std::shared_ptr<Texture> texture;
  Rect pixels;       // in the texture, y down, with the margin
  Size size;         // without the margin
  float margin = 0;  // units on each side
  Insets caps = {};
  explicit operator bool() const { return texture != nullptr; }

  // All of the texture, shown in this size.
  static Frame whole(const std::shared_ptr<Texture>& texture, Size size) {
    return {texture, {0, 0, float(texture->width()), float(texture->height())}, size};
  }
  // The pixels of a part of the picture, which counts in units from its upper left corner, y down.
  Rect pixelsOf(const Rect& part) const {
    const float pixelsPerUnit = pixels.width / (size.width + 2 * margin);
    return {pixels.x + (margin + part.x) * pixelsPerUnit, pixels.y + (margin + part.y) * pixelsPerUnit,
            part.width * pixelsPerUnit, part.height * pixelsPerUnit};
  }
};

// How the graphics card changes what a node shows. `values` depends on the kind.
struct ShaderEffect {
  enum Kind : uint8_t { Outline, Brightness, Blur } kind;
  float values[4];  // Outline: r, g, b, radius. Brightness: factors. Blur: radius in pixels.
};
