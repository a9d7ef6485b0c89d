// The table that says how each picture is painted (res/ui/styles.txt). Folders stand at the start of a line, their
// pictures below, indented, without their endings: name, size, look and what the look is told.
//
//   images/newGui1/
//     BtnMiniGreed1    130x56   button green
//     IconPinZhi*      92x92    frame *           the star stands for the same text on both sides
//   images/titleIcon/
//     taixueyuan       44       word 太学院        as wide as the word
//
// The first line that fits a name counts; a folder may have a star, too. "#" starts a comment.
#pragma once
#include <map>
#include <optional>
#include <set>

#include "platform/scene/paint/look.h"

namespace paint {

struct Style {
  const Look* look;
  Options options;
};

class StyleSheet {
 public:
  // What is wrong with the text goes to `faults`, each with its line.
  explicit StyleSheet(std::string_view text, std::vector<std::string>* faults = nullptr);
  std::optional<Style> find(std::string_view name) const;
  bool knowsFolder(std::string_view folder) const { return folders_.contains(folder); }
  std::vector<std::string> names() const;  // of all pictures, as they are written there

 private:
  struct Line {
    std::string name;
    Style style;
  };
  std::map<std::string, std::vector<Line>, std::less<>> folders_;
  std::vector<std::string> names_;
};

Image paintPicture(const Style& style, float pixelsPerUnit);
std::pair<int, int> pixelsOf(const Style& style, float pixelsPerUnit);  // the width and height that it will have

// The pixels per unit of landscapes and other large views, also on finer screens: they are so soft that more wouldn't
// show.
inline constexpr float viewDetail = 1.25f;
// Pictures that take a phone up to a second are painted by the build, with that detail, if ui/painted.txt names them
// (src/platform/painter). Their files are named after what their style says, so a changed style asks for a new file.
std::set<std::string, std::less<>> prepaintedNames();  // without their endings
std::string prepaintedFile(const Style& style);        // without its ending

}  // namespace paint
