// Rain and sunshine follow each other over the home city, whether somebody looks or not.
#pragma once
#include "platform/scene/effect.h"
#include "platform/scene/node.h"
#include "platform/scene/sprite.h"

class CityWeather {
 public:
  explicit CityWeather(Node& view);       // the view that the weather lies over
  void update();                          // called when the city comes into sight, and then every second
  void noteHidden() { isSeen_ = false; }  // called when the city is out of sight

 private:
  enum class Sky { CLEAR, RAIN, SUN };
  Sky currentSky() const;

  Node& view_;
  Sprite* shade_ = nullptr;  // darkens a rainy day
  Effect* rain_ = nullptr;
  Effect* sun_ = nullptr;
  double firstSeenAt_ = -1;  // s, when the city was first seen; -1: not yet
  Sky sky_ = Sky::CLEAR;
  bool isSeen_ = false;
};
