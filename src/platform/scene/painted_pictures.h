// Pictures that the style sheet paints, each when it is first asked for. Those of a group ("images/itemIcon/...") share
// pages, which the texture cache holds under the names of the group's atlases; others have a texture of their own.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "platform/scene/texture.h"

std::string atlasName(std::string_view group, int index,
                      std::string_view ending);        // "ui/itemIcon_ui_resouce_big_0..."
std::string_view pictureGroup(std::string_view name);  // "itemIcon" of "images/itemIcon/101.png"

namespace paint {
struct Style;
}

class PaintedPictures {
 public:
  // Tests set one that paints each picture only once for all of them.
  using Painter = Image (*)(const paint::Style& style, float pixelsPerUnit);
  static void setPainter(Painter painter);
  static Frame find(std::string_view name);
  static Frame finished(std::string_view name);  // nothing when it would have to be painted first
  static bool knows(std::string_view name);
  static Frame replacedBy(Frame real, std::string_view name);  // a file's, sized and stretched like the painted one
  // What stands for a texture of that name: a page of a group, or a picture of its own.
  static std::shared_ptr<Texture> texture(std::string_view key);
};
