// One side of a fight in a war over cities: "warSide" of a layout.
#pragma once
#include "platform/scene/button.h"

struct WarSide {
  Node& root;
  Text& name = root.find("nameTxt");
  Text& legion = root.find("legionTxt");
  Text& num = root.find("bar/num");
  ProgressBar& bar = root.find("bar/bar");

  void show(const std::string& playerName, const std::string& legionName, int percentLeft) {  // of his men
    name.setText(playerName);
    legion.setText(legionName);
    num.setText(std::to_string(percentLeft) + "%");
    bar.setPercent(float(std::clamp(percentLeft, 0, 100)));
  }
};
