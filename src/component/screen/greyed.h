// The tint that NodeUtils has given a widget last: a tap that darkens it for a moment leaves it as grey as it was.
#pragma once
#include "platform/scene/geometry.h"

class Node;

struct Greyed {
  Node& widget;
  Color tint = {};
};
