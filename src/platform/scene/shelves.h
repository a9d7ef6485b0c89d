// Finds room for many pictures on one texture: side by side on shelves, each as high as its first picture. A picture
// goes on the flattest shelf that has room for it, but begins a new one if that is twice as high or more.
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
