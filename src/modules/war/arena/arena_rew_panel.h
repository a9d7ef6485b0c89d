// What each rank of the arena wins, and the player's own share of it.
#pragma once
#include "framework/table.h"
#include "modules/war/arena/arena_module.h"

class ArenaRewPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ArenaRewPanel";
  explicit ArenaRewPanel(const PanelPlace& place);

 private:
  struct Band {  // ranks that win the same
    Node& root;
    Text& title = root.find("titleTxt");
  };
  void refresh();
  void onShowHandler() override { refresh(); }
  void drawBand(Band& band, const Row& row);
  void onTake() { proxy<ArenaProxy>().takeReward(); }

  Text& rankTxt_ = find("count");
  Button& getBtn_ = find("getRewBtn");
};
