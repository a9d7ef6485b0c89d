// Finds texts that visibly stick out of what they stand on.
#pragma once
#include <string>
#include <vector>

#include "platform/scene/text.h"

// The names of a node and of all around it, from the outermost: "BagPanel/middle/nameTxt".
inline std::string pathOf(const Node& node) {
  std::string name = node.name().empty() ? "?" : node.name();
  return node.parent() ? pathOf(*node.parent()) + "/" + name : name;
}

// What a text stands on: the nearest node around it that has a size and lies behind its middle. So a caption below an
// icon stands on what holds the icon. Null when there is no such node.
inline const Node* groundOf(const Text& text) {
  const Rect box = text.worldBox();
  const float middle = box.y + box.height / 2;
  for (const Node* node = text.parent(); node; node = node->parent()) {
    const Rect around = node->worldBox();
    if (around.width > 0 && middle >= around.y && middle <= around.top()) return node;
  }
  return nullptr;
}

inline bool sticksOut(const Text& text, const Node& ground) {
  const Rect box = text.worldBox();
  const Rect around = ground.worldBox();
  const float spare = 0.3f * text.fontSize();  // a line is higher than its characters
  return box.x < around.x - 1 || box.right() > around.right() + 1 || box.y < around.y - spare ||
         box.top() > around.top() + spare;
}

inline void findTextsOutside(const Node& node, std::vector<std::string>& found) {
  if (!node.isVisible()) return;

  if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty()) {
    const Node* ground = groundOf(*text);
    if (ground && sticksOut(*text, *ground))
      found.push_back(pathOf(node) + " \"" + text->text() + "\" leaves " + pathOf(*ground));
  }
  for (auto& child : node.children()) findTextsOutside(*child, found);
}

inline std::vector<std::string> textsOutside(const Node& root) {
  std::vector<std::string> found;
  findTextsOutside(root, found);
  return found;
}
