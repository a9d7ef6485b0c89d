// What NodeUtils has said of a widget last. Taps::wire keeps to it: a list wires its rows at each drawing, and a tap that
// darkens a widget leaves it as grey as it was.
#pragma once
#include "platform/scene/geometry.h"

class Node;

struct Greyed {
  Node& widget;
  bool isOff = false;
  Color tint = {};
};
