// Finds buttons that a thumb would miss, or hit in place of their neighbours.
#pragma once
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "support/text_check.h"

inline void findSmallButtons(const Node& node, std::vector<std::string>& found) {
  if (!node.isVisible()) return;
  const bool isButton =
      dynamic_cast<const Button*>(&node) || dynamic_cast<const CheckBox*>(&node) || dynamic_cast<const EditBox*>(&node);
  if (isButton && node.isTouchEnabled()) {
    constexpr float smallest = 64;  // units of the layout
    const float scale = node.worldTransform().a / Screen::layoutScale();
    const Size margin = node.touchArea()->margin;
    const Size reach{(node.width() + margin.width) * scale, (node.height() + margin.height) * scale};
    if (reach.width < smallest - 1 || reach.height < smallest - 1) {
      found.push_back(pathOf(node) + " can be pressed on " + std::to_string(int(reach.width)) + " x " +
                      std::to_string(int(reach.height)));
    }
    // Near its corners, a neighbour's margin may lie over the button and take its presses.
    Rect box = node.worldBox();
    for (Vec2 at : {Vec2{box.x + 2, box.y + 2}, Vec2{box.right() - 2, box.top() - 2}}) {
      if (Node* taker = Touch::taker(at); taker && !taker->worldBox().contains(at))
        found.push_back(pathOf(node) + " is pressed as " + pathOf(*taker));
    }
  }
  for (auto& child : node.children()) findSmallButtons(*child, found);
}

inline std::vector<std::string> smallButtons(const Node& root) {
  std::vector<std::string> found;
  findSmallButtons(root, found);
  return found;
}
