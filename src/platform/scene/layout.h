// Layout files: what a screen looks like, in a form that a person writes. From ui/player/BagItemPanel.layout:
//
//   full                                                   # the root: as large as what is seen
//     ListView itemList anchor=top at=center,top-150 size=620xtop-160 margin=10
//       Panel row size=620x214                             # the model of the rows
//         bagItem itemBtn1 at=103,center                   # a style, which stands below
//     empty emptyTxt art.picture=images/ui/empty_thing_bag at=center,center+80 text=没有这类道具 hidden
//
// "empty" is a style, too, and art.picture a property of a widget inside it. From ui/guide/UnlockNewPanel.layout:
//
//   timeline Animation0                                    # code plays it by its name; "timeline open loop" has no end
//     slot/title 0.3  scale=1.8 opacity=0                  # at 0.3 seconds
//     slot/title 0.5  scale=1 opacity=255 ease=backOut
//
// A line is a kind, a name and properties; what is indented lies inside. The first line of a layout has no name, for
// the file has one. A text with spaces stands in quotes: text="a b". Kinds are widget classes, other layouts, and
// styles, where a look is described once: "green: Button picture=images/ui/green ...". A layout's own styles stand
// below it, others in the styles.layout of a folder, where all layouts find them: no other style may have their names.
// Places count from the lower left corner of the parent and may start from left, center, right, bottom, top or a
// percentage; docs/parts.md says what taller screens do to them. layout_property.cpp lists what can be said of a widget.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/node.h"

struct LayoutElement;
struct LayoutFile;

class Layout {
 public:
  // A missing file or anything unknown in it is a fault that names file and line; what can be shown is shown.
  static std::shared_ptr<Node> load(std::string_view name);
  static std::shared_ptr<Node> make(std::string_view kind);  // a single widget, by its class or style
  // Adds one element, with what lies inside it, from a file that is no layout, such as an effect.
  static Node& add(Node& parent, const LayoutFile& file, const LayoutElement& element);
  // Plays a timeline of the layout that `root` was loaded from, and calls `done` at its end. False when the layout has no
  // timeline of this name.
  static bool play(Node& root, std::string_view timelineName, const Handler<void()>& done = {});
  static void stop(Node& root, std::string_view timelineName);
  // The texture keys of the pictures that a layout names.
  static const std::vector<std::string>& textures(std::string_view name);
  static const std::vector<std::string>& textures(const LayoutFile* file);
  static void forget();  // the next use reads the files anew: for tests and developers, who change them
};
