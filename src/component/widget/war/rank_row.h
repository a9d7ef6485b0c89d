// A place in the ranking of a war over cities: "warRankRow" of a list.
#pragma once
#include "component/widget/component_utils.h"
#include "game/proxy/player/own_legion.h"
#include "platform/scene/text.h"

enum class RankOf { PLAYERS, LEGIONS };

struct WarRank {
  int place = 0;
  std::string name = {};
  RankOf of = RankOf::PLAYERS;
  std::array<std::string, 3> columns = {};  // a ranking with only two numbers leaves the first one empty
};

struct WarRankRow {
  Node& root;
  Node& own = root.find("own");
  Sprite& medal = root.find("medal");
  Text& rank = root.find("rankTxt");
  Text& name = root.find("nameTxt");
  Text* texts[3] = {&root.find<Text>("text1"), &root.find<Text>("text2"), &root.find<Text>("text3")};

  void show(const WarRank& entry) {
    const bool isLegion = entry.of == RankOf::LEGIONS;
    own.setVisible(isLegion ? isOwnLegion(entry.name) : entry.name == proxy<RoleProxy>().getRoleName());
    ComponentUtils::renderPlace(medal, rank, entry.place);
    name.setText(entry.name);
    for (size_t i = 0; i < entry.columns.size(); ++i) texts[i]->setText(entry.columns[i]);
  }
};
