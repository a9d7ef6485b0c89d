// An effect that is there while a state lasts: over a city, or an army on the road.
#pragma once
#include <memory>
#include <string>

#include "platform/scene/node.h"

class MapEffect {
 public:
  explicit MapEffect(Node& at) : at_(at) {}
  void show(std::string_view effect);                   // an empty name ends it; an effect that plays already goes on
  void change(std::string_view effect, float seconds);  // like show(), but the one effect fades into the other

 private:
  Node& at_;
  std::string name_;
  std::weak_ptr<Node> playing_;
};
