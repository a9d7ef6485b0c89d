// An effect that is there while a state lasts: over a city, or an army on the road.
#pragma once
#include <memory>
#include <string>

#include "platform/scene/node.h"

class MapEffect {
 public:
  explicit MapEffect(Node& at) : at_(at) {}
  // Plays an effect in place of the one before; an empty name only ends that. The same effect just goes on.
  void show(std::string_view effect);
  // Like show(), but the effect before fades out while the other fades in.
  void change(std::string_view effect, float seconds);

 private:
  Node& at_;
  std::string name_;
  std::weak_ptr<Node> playing_;
};
