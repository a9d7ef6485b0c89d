// What an improvement costs, beside what the player has of it: the style "costIcon" on places numbered from 1.
//
//   costs.show(row.cells<RewardItem>("itemneed"));
#pragma once
#include <vector>

#include "game/game_power_config.h"
#include "platform/scene/node.h"

class CostIcons {
 public:
  CostIcons(Node& layout, int count, const char* name = "cost");
  std::vector<RewardItem> show(const std::vector<RewardItem>& costs);  // what lacks; hides the other places
  Node& icon(size_t index) const { return *icons_[index]; }
  size_t count() const { return icons_.size(); }
  static void show(Node& icon, const RewardItem& cost, int64_t held);

 private:
  std::vector<Node*> icons_;
};
