// An effect that is there while a state lasts: over a city, or an army on the road.
#pragma once
#include <memory>
#include <string>

#include "platform/scene/node.h"

class MapEffect {
 public:
  explicit MapEffect(Node& parent) : parent_(parent) {}
  // Plays an effect in place of the one before. An empty name only ends that one, the same name lets it go on.
  void show(std::string_view effect);
  // Like show(), but the effect before fades out while the new one fades in.
  void fadeTo(std::string_view effect, float seconds);

 private:
  Node& parent_;
  std::string name_;
  std::weak_ptr<Node> playing_;
};
