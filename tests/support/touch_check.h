// Finds buttons that a thumb would miss, or hit in place of their neighbours.
#pragma once
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "support/text_check.h"

inline void checkReach(const Node& button, std::vector<std::string>& found) {
  constexpr float least = 64;  // units of the layout
  const float scale = button.worldTransform().a / Screen::layoutScale();
  const Size margin = button.touchArea()->margin;
  const Size reach{(button.width() + margin.width) * scale, (button.height() + margin.height) * scale};
  if (reach.width >= least - 1 && reach.height >= least - 1) return;
  found.push_back(pathOf(button) + " can be pressed on " + std::to_string(int(reach.width)) + " x " +
                  std::to_string(int(reach.height)));
}

// Near a button's corners, a neighbour's margin may lie over the button and take its presses.
inline void checkCorners(const Node& button, std::vector<std::string>& found) {
  const Rect box = button.worldBox();
  for (Vec2 corner : {Vec2{box.x + 2, box.y + 2}, Vec2{box.right() - 2, box.top() - 2}}) {
    const Node* taker = Touch::taker(corner);
    if (taker && !taker->worldBox().contains(corner))
      found.push_back(pathOf(button) + " is pressed as " + pathOf(*taker));
  }
}

inline void findSmallButtons(const Node& node, std::vector<std::string>& found) {
  if (!node.isVisible()) return;

  const bool isButton =
      dynamic_cast<const Button*>(&node) || dynamic_cast<const CheckBox*>(&node) || dynamic_cast<const EditBox*>(&node);
  if (isButton && node.isTouchEnabled()) {
    checkReach(node, found);
    checkCorners(node, found);
  }
  for (auto& child : node.children()) findSmallButtons(*child, found);
}

inline std::vector<std::string> smallButtons(const Node& root) {
  std::vector<std::string> found;
  findSmallButtons(root, found);
  return found;
}
