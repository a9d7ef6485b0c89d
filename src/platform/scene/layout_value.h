// Values as layout files write them. A text that makes no sense throws a BadValue.
#pragma once
#include <string>
#include <string_view>
#include <utility>

#include "platform/core/color.h"
#include "platform/scene/geometry.h"

class Node;
struct Frame;

struct BadValue {
  std::string why;
};

namespace layout {

std::string_view take(std::string_view& list);  // takes off what stands before the next comma
float number(std::string_view text);
int whole(std::string_view text);
bool flag(std::string_view text);  // yes, no; nothing is yes
Color colour(std::string_view text);
std::string_view forThisShape(std::string_view text);  // 12x50%|20x40%: what stands behind the bar is for tall phones
Size size(std::string_view text, Size outer);          // 12x50%; 620xtop-160 leaves 160 of the height free
Vec2 point(std::string_view text);
Vec2 place(std::string_view text, const Node& of);  // 12,50%  center,top-8: in its room
Size room(const Node& of);                          // the size of its parent or, without one, of the screen
Insets insets(std::string_view text);               // one for all; sides,top and bottom; left,bottom,right,top
std::string pictureName(std::string_view text);     // ".png" may be left out
Frame picture(std::string_view text);

template <class T, size_t N>
T choice(std::string_view text, const std::pair<std::string_view, T> (&all)[N]) {
  std::string known;
  for (auto& [name, value] : all) {
    if (name == text) return value;
    known += (known.empty() ? "" : ", ") + std::string(name);
  }
  throw BadValue{"\"" + std::string(text) + "\" is none of " + known};
}

}  // namespace layout
