// A skill that gold raises level by level while a war lasts: "inspireRow" of a list, with a row of InspireConfig.
#pragma once
#include "component/screen/texture_manager.h"
#include "framework/table.h"
#include "platform/scene/button.h"

struct InspireRow {
  Node& root;
  Sprite& icon = root.find("iconImg");
  Text& name = root.find("nameTxt");
  Text& info = root.find("infoTxt");
  Text& price = root.find("priceTxt");
  Button& levelUp = root.find("levelUpBtn");

  static int priceOf(const Row& inspire, int level) { return inspire.num("goldneed") * (level + 1); }
  void show(const Row& inspire, int level) {
    bool isHighest = level >= inspire.num("maxlv");
    TextureManager::updateImageView(icon, "images/otherIcon/" + std::to_string(inspire.num("icon")) + ".png");
    name.setText(std::string(inspire.text("name")) + " Lv." + std::to_string(level));
    info.setText(inspire.text("info"));
    price.setText(isHighest ? "" : std::to_string(priceOf(inspire, level)));
    root.find("gold")->setVisible(!isHighest);
  }
};
