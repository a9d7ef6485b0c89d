// A troop that runs to the right: as many figures of its model as the design tables say, in their formation.
#pragma once
#include <string_view>
#include <vector>

#include "platform/scene/skeleton.h"

class SoldiersFactory {
 public:
  SoldiersFactory(Node& parent, int group);  // group: a row of ModelGroConfig
  ~SoldiersFactory();
  SoldiersFactory(const SoldiersFactory&) = delete;

  void runAction(std::string_view animation, bool loop = false);
  float getMaxHeight() const;                // the height of the highest head
  float getMaxWidth() const;                 // how far it reaches to the right of its place
  float getMinHeight() const;                // the height of the lowest foot; 0 if none is below the troop's place
  float getPosX() const { return center_; }  // the middle of its figures

 private:
  std::vector<Skeleton*> modelQueue_;
  float center_ = 0;
};
