// Pictures that the style sheet paints, each when it is first asked for. Those of a group ("images/itemIcon/...") share
// textures, called pages, which the cache holds under the names of the group's atlases. Others have a texture each.
#pragma once
#include <memory>
#include <string_view>

#include "platform/scene/texture.h"

namespace paint {
struct Style;
}

class PaintedPictures {
 public:
  // Tests set one that paints each picture only once for all of them.
  using Painter = Image (*)(const paint::Style& style, float pixelsPerUnit);
  static void setPainter(Painter newPainter);
  // For scripted plays: called for each picture that is so large that a phone would show black until it has painted it.
  static inline void (*onSlow)(std::string_view name) = [](std::string_view) {};
  // Orders the picture to be painted if that wasn't done yet. Empty for an unknown name.
  static Frame find(std::string_view name);
  // The same, but orders nothing: the result is empty, too, for a picture that find() hasn't been asked for yet.
  static Frame findOrdered(std::string_view name);
  static bool knows(std::string_view name);
  // Fits a picture from a file into the place of the painted one: the result has the painted one's caps (Frame) and, if
  // the file has the same shape and more pixels, its size.
  static Frame sizedLikePainted(Frame fromFile, std::string_view name);
  // The texture that stands for one of that key in TextureCache: the first page of a group, or a single picture.
  static std::shared_ptr<Texture> texture(std::string_view key);
};
