// The player's army on its drill ground: a figure for each kind that he has, with the number of men.
#pragma once
#include <map>

#include "modules/city/main_scene/scene_map.h"

class CitySoldiers : public Owner {
 public:
  // The children of `places` are named "soldier101" and so on, by the kind that stands there.
  CitySoldiers(SceneMap& map, Node& places);
  void update();

 private:
  struct Figure {
    std::shared_ptr<Node> root;
    int shownCount = 0;
  };

  void drawFigure(int typeId, int count, Figure& figure);
  void onSoldierTouch(int typeId);

  SceneMap& map_;
  Node& places_;
  std::map<int, Figure> figures_;  // by kind
};
