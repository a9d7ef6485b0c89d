// The player's army on its drill ground: a figure for each kind that he has, with the number of men.
#pragma once
#include <map>

#include "modules/city/main_scene/scene_map.h"

class CitySoldiers : public Owner {
 public:
  CitySoldiers(SceneMap& map, Node& places);  // the places are the layout's, "soldier" and the kind
  void update();

 private:
  struct Figure {
    std::shared_ptr<Node> root;
    int shown = 0;
  };
  void draw(int typeId, int count, Figure& figure);
  void onSoldierTouch(int typeId);

  SceneMap& map_;
  Node& places_;
  std::map<int, Figure> figures_;  // by kind
};
