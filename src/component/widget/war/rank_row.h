// A place in the ranking of a war over cities: "warRankRow" of a list.
#pragma once
#include "component/widget/component_utils.h"
#include "platform/scene/text.h"

struct WarRankRow {
  Node& root;
  Sprite& medal = root.find("medal");
  Text &rank = root.find("rankTxt"), &name = root.find("nameTxt");
  Text* texts[3] = {&root.find<Text>("text1"), &root.find<Text>("text2"), &root.find<Text>("text3")};

  void show(int place, const std::string& who, const std::array<std::string, 3>& columns) {
    ComponentUtils::renderPlace(medal, rank, place);
    name.setText(who);
    for (size_t i = 0; i < columns.size(); ++i) texts[i]->setText(columns[i]);
  }
};
