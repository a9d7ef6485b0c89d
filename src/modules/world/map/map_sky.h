// The season's weather over the world map: a band of sky along the upper edge, and what falls or shines.
#pragma once
#include "modules/world/map/map_effect.h"
#include "platform/scene/sprite.h"

class MapSky : public Node {
 public:
  MapSky();
  void show(int season);  // 0: no weather
  void setSize(Size size) override;
  using Node::setSize;

 private:
  Sprite& band_;  // of sky
  Node& middle_;
  MapEffect weather_{middle_};
};
