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

std::string_view takePart(std::string_view& list);  // takes off what stands before the next comma
float number(std::string_view text);
int wholeNumber(std::string_view text);
bool flag(std::string_view text);  // yes or no; an empty text means yes
Color colour(std::string_view text);
// In "12x50%|20x40%" what stands behind the bar is for tall phones.
std::string_view forThisShape(std::string_view text);
Size size(std::string_view text, Size outer);  // "12x50%"; "620xtop-160" leaves 160 of the height free
Vec2 point(std::string_view text);
Vec2 place(std::string_view text, const Node& node);  // where the node belongs in its parent: "12,50%", "center,top-8"
Size outerSize(const Node& node);                     // that of its parent or, without one, of the screen
// "8": on all sides; "8,4": on the sides, and above and below; "8,4,8,2": left, bottom, right, top.
Insets insets(std::string_view text);
std::string pictureName(std::string_view text);  // adds the ".png" that may be left out
Frame picture(std::string_view text);

template <class T, size_t N>
T choice(std::string_view text, const std::pair<std::string_view, T> (&all)[N]) {
  std::string names;
  for (auto& [name, value] : all) {
    if (name == text) return value;
    names += (names.empty() ? "" : ", ") + std::string(name);
  }
  throw BadValue{"\"" + std::string(text) + "\" is none of " + names};
}

}  // namespace layout
