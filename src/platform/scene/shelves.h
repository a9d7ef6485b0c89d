// Finds room for many pictures on one page: side by side on shelves, each as high as its first picture. A picture goes
// on the flattest shelf that has room for it, but begins a new one if that shelf is twice as high as the picture or
// more.
#pragma once
#include <optional>
#include <vector>

#include "platform/scene/geometry.h"

class Shelves {
 public:
  Shelves(int pageWidth, int pageHeight) : width_(pageWidth), height_(pageHeight) {}

  struct Place {
    int x, y;
  };
  // Empty when the page has no room for the picture.
  std::optional<Place> take(int width, int height) {
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves_) {
      const bool hasRoom = shelf.x + width <= width_ && shelf.height >= height;
      if (hasRoom && (!best || shelf.height < best->height)) best = &shelf;
    }
    const bool fitsBelow = width <= width_ && usedHeight_ + height <= height_;
    if (fitsBelow && (!best || best->height >= 2 * height)) {
      best = &shelves_.emplace_back(Shelf{0, usedHeight_, height});
      usedHeight_ += height;
    }
    if (!best) return {};
    best->x += width;
    return Place{best->x - width, best->y};
  }
  int width() const { return width_; }
  int usedHeight() const { return usedHeight_; }  // of all shelves so far

 private:
  struct Shelf {
    int x, y, height;  // x: where its next picture goes
  };
  std::vector<Shelf> shelves_;
  int width_, height_, usedHeight_ = 0;
};
