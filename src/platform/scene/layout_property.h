// What a layout file can say of a widget.
#pragma once
#include <cstdint>
#include <string_view>

class Node;

// Properties are set in this order, whatever the order in the file.
enum class LayoutPhase : uint8_t { BeforeSize, Size, AfterSize, AfterChildren };

struct LayoutPropertyKind {
  std::string_view key;
  bool (*set)(Node& widget, std::string_view value);  // false: it means nothing to a widget of this class
  LayoutPhase phase = LayoutPhase::AfterSize;

  static const LayoutPropertyKind* find(std::string_view key);
};
