// Finds texts that visibly stick out of what they stand on.
#pragma once
#include <string>
#include <vector>

#include "platform/scene/text.h"

inline std::string pathOf(const Node& node) {
  std::string name = node.name().empty() ? "?" : node.name();
  return node.parent() ? pathOf(*node.parent()) + "/" + name : name;
}

// A text stands on the nearest node around it that has a size and lies behind its middle: a caption below an icon stands
// on what holds the icon.
inline void findTextsOutside(const Node& node, std::vector<std::string>& found) {
  if (!node.isVisible()) return;
  if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty()) {
    Rect box = text->worldBox();
    for (const Node* ground = node.parent(); ground; ground = ground->parent()) {
      Rect around = ground->worldBox();
      float middle = box.y + box.height / 2;
      if (around.width <= 0 || middle < around.y || middle > around.top()) continue;
      float spare = 0.3f * text->fontSize();  // a line is higher than its characters
      if (box.x < around.x - 1 || box.right() > around.right() + 1 || box.y < around.y - spare ||
          box.top() > around.top() + spare)
        found.push_back(pathOf(node) + " \"" + text->text() + "\" leaves " + pathOf(*ground));
      break;
    }
  }
  for (auto& child : node.children()) findTextsOutside(*child, found);
}

inline std::vector<std::string> textsOutside(const Node& root) {
  std::vector<std::string> found;
  findTextsOutside(root, found);
  return found;
}
