// One side of a fight in a war over cities: "warSide" of a layout.
#pragma once
#include "platform/scene/button.h"

struct WarSide {
  Node& root;
  Text& name = root.find("nameTxt");
  Text& legion = root.find("legionTxt");
  Text& num = root.find("bar/num");
  ProgressBar& bar = root.find("bar/bar");

  void show(const std::string& who, const std::string& whose, int menLeft) {  // in percent
    name.setText(who);
    legion.setText(whose);
    num.setText(std::to_string(menLeft) + "%");
    bar.setPercent(float(std::clamp(menLeft, 0, 100)));
  }
};
