#pragma once
#include <string>

#include "platform/scene/text.h"

// The red dot on a button, with a count.
struct Badge {
  Node& root;
  Text& num = root.find("dotNum");

  void show(int count) {
    root.setVisible(count > 0);
    if (count > 0) num.setText(std::to_string(count));
  }
};
