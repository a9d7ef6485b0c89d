// Where many pictures lie on one texture: side by side on shelves, each as high as its first picture. One goes where least
// is left above it, and begins a shelf of its own rather than lie on one of twice its height.
#pragma once
#include <optional>
#include <vector>

#include "platform/scene/geometry.h"

class Shelves {
 public:
  struct Place {
    int x, y;
  };
  std::optional<Place> take(int width, int height, int pageWidth, int pageHeight) {
    Shelf* best = nullptr;
    for (Shelf& s : shelves_)
      if (s.x + width <= pageWidth && s.height >= height && (!best || s.height < best->height)) best = &s;
    if ((!best || best->height >= 2 * height) && width <= pageWidth && bottom_ + height <= pageHeight) {
      best = &shelves_.emplace_back(Shelf{0, bottom_, height});
      bottom_ += height;
    }
    if (!best) return {};
    best->x += width;
    return Place{best->x - width, best->y};
  }
  int bottom() const { return bottom_; }

 private:
  struct Shelf {
    int x, y, height;
  };
  std::vector<Shelf> shelves_;
  int bottom_ = 0;
};
