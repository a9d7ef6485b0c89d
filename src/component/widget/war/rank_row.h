// A place in the ranking of a war over cities: "warRankRow" of a list.
#pragma once
#include "component/widget/component_utils.h"
#include "game/proxy/player/own_legion.h"
#include "platform/scene/text.h"

struct WarRankRow {
  Node& root;
  Node& own = root.find("own");
  Sprite& medal = root.find("medal");
  Text& rank = root.find("rankTxt");
  Text& name = root.find("nameTxt");
  Text* texts[3] = {&root.find<Text>("text1"), &root.find<Text>("text2"), &root.find<Text>("text3")};

  void show(int place, const std::string& who, bool isLegion, const std::array<std::string, 3>& columns) {
    own.setVisible(isLegion ? isOwnLegion(who) : who == proxy<RoleProxy>().getRoleName());
    ComponentUtils::renderPlace(medal, rank, place);
    name.setText(who);
    for (size_t i = 0; i < columns.size(); ++i) texts[i]->setText(columns[i]);
  }
};
