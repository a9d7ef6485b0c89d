// What moves in the home city by itself: patrols on the roads, the river, clouds, an eagle now and then, and over one
// field at a time what it yields. All of it stands still while the city is not seen.
#pragma once
#include <functional>

#include "modules/city/main_scene/home_city_config.h"
#include "platform/core/chance.h"
#include "platform/core/handler.h"
#include "platform/scene/node.h"
#include "platform/scene/sprite.h"

class CityAmbience : public Owner {
 public:
  CityAmbience(Node& ground, Node& places);  // `places` is the layout's node `ambience`

  void play();
  void pause();

  struct Field {
    int index, type;
    Vec2 position;
  };
  void updateHarvest(const std::vector<Field>& fields);  // called every second

  // Phones of weaker kinds do without the weather and most of the water.
  static bool hasFullEffects();

 private:
  void startNextEffect();
  void addPatrol(const HomeCityConfig::Patrol& patrol, bool toRight);
  void addRipples(int number);
  void addEffect(const HomeCityConfig::MarkerEffect& config, std::string_view markerGroup, int z);
  void addBird();
  void fly();
  static int pick(HomeCityConfig::Range range) { return Chance::pick(range[0], range[1]); }

  Node& ground_;
  Node& places_;
  // Functions that start one more effect each. They are called one by one, the last first, since each has pictures to
  // load.
  std::vector<std::function<void()>> effectStarts_;
  std::vector<Node*> moving_;  // what stands still while the city is not seen
  Sprite* bird_ = nullptr;
  bool hasFlown_ = false;
  Node& harvest_;
  Sprite& yield_;
  int lastField_ = 0;  // the slot whose yield was shown last
};
