// What screens do with widgets when code, not the layout, decides on their place or look.
#pragma once
#include <string>
#include <vector>

#include "platform/core/handler.h"

class Node;

class NodeUtils {
 public:
  // Greys a widget, or gives its colours back. One greyed by setEnable takes no touches, either.
  static void setEnable(Node& widget, bool enabled);
  static void setGray(Node& widget, bool grey);

  // Puts each node where the one before it ends; the first stays.
  static void alignNodeL2R(const std::vector<Node*>& nodes, float gap = 0);
  // Moves the nodes together, so that they stand in the middle of a width.
  static void centerNodes(const std::vector<Node*>& nodes, float width);
  // Shows the first `count` of a row's places ("icon1", "icon2" and so on), in the middle of the row and as far apart as
  // the layout has them. Yields those that are shown.
  static std::vector<Node*> showRow(Node& row, const std::string& name, size_t count);
  // Puts a widget in the middle of the one that holds it, as large as there is room.
  static void fitIntoParent(Node& widget);
  // Makes a widget fill the room between two others, which may have other parents. Null is an edge of the screen.
  static void adaptiveListView(Node& view, const Node* below, const Node* above, float gap = 3);

  // Shakes a layer, as after a heavy blow.
  static void shark(Node& layer, const Handler<void()>& done = {}, int rounds = 2);
  static bool isOverlap(const Node& a, const Node& b);  // nodes that only touch don't overlap
};
