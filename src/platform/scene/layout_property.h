// What a layout file can say of a widget.
#pragma once
#include <string_view>

class Node;

struct LayoutPropertyKind {
  std::string_view key;
  bool (*set)(Node& widget, std::string_view value);  // false: means nothing to a widget of this class
  // When it is set: what the size follows from (0), the size (1), what follows from it (2), after the children (3).
  int turn = 2;

  static const LayoutPropertyKind* find(std::string_view key);
};
