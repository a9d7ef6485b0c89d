// Layout files: what a screen looks like, in a form that a person writes. "ui/BagPanel.layout":
//
//   full                                                   # the root: as large as what is seen
//     titleBar top plate/name.text=背包                     # a style, with a property of a widget inside
//     Text countTxt at=40,840 anchor=left fontSize=22 color=#5d4630
//     ListView itemList at=320,470 size=600x640 margin=8
//       row itemRow size=600x110                            # the model of the rows
//         Text nameTxt at=112,65 anchor=left
//         green useBtn at=right-80,center text=使用
//   timeline open                                          # "open loop" goes on for ever, with the ornaments' beat
//     itemList 0   opacity=0 scale=0.8                     # at 0 seconds
//     itemList 0.3 opacity=255 scale=1 ease=backOut
//
// A line is a kind, a name and properties; what is indented lies inside. The first line of a layout has no name, for the
// file has one. Kinds are widget classes and the styles of ui/styles.layout, where a look is described once: "green:
// Button picture=images/ui/green ...". Places count from the lower left corner of the parent and may start from left,
// center, right, bottom, top or a percentage. layout_property.cpp lists what can be said of a widget.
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
  static std::shared_ptr<Node> make(std::string_view kind);  // one widget of a style
  // Adds one element, with what lies inside it, of a file that is no layout: an effect for one.
  static Node& add(Node& parent, const LayoutFile& file, const LayoutElement& element);
  // Plays a timeline of the layout that `root` was loaded from, and calls at its end. False when it has none of the name.
  static bool play(Node& root, std::string_view timeline, const Handler<void()>& done = {});
  static void stop(Node& root, std::string_view timeline);
  // The texture keys of the pictures that a layout names.
  static const std::vector<std::string>& textures(std::string_view name);
  static const std::vector<std::string>& textures(const LayoutFile* file);
  static void forget();  // reads the files anew, after an update
};
