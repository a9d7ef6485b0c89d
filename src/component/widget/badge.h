// The red dot on a button, with a count: "badge" or "hudDot" of a layout. Hidden while there is nothing to count.
//
//   Badge{find("heartBtn/dot")}.show(count);
#pragma once
#include <string>

#include "platform/scene/text.h"

struct Badge {
  Node& root;
  Text& num = root.find("dotNum");

  void show(int count) {
    root.setVisible(count > 0);
    if (count > 0) num.setText(std::to_string(count));
  }
};
