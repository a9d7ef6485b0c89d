// What NodeUtils::setEnable has said of a widget last. Taps::wire keeps to it: a list wires its rows at each drawing.
#pragma once

class Node;

struct Greyed {
  Node& widget;
  bool isOff = false;
};
