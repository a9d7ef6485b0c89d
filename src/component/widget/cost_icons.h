// What an improvement costs, beside what the player has of it: the style "costIcon" on places numbered from 1. Amounts
// are written in full, so that he sees what each try takes; another `amountText` shortens those that are too long.
//
//   costs.show(row.cells<RewardItem>("itemneed"));
#pragma once
#include <vector>

#include "component/widget/component_utils.h"
#include "framework/number_text.h"
#include "game/game_power_config.h"
#include "platform/scene/node.h"

class CostIcons {
 public:
  using AmountText = ComponentUtils::AmountText;
  CostIcons(Node& layout, int count, AmountText amountText = numberText);
  // Shows the costs, hides the places that are left over, and yields what the player lacks.
  std::vector<RewardItem> show(const std::vector<RewardItem>& costs);
  std::vector<RewardItem> showCentred(const std::vector<RewardItem>& costs);  // the same, in the middle of the layout
  Node& icon(size_t index) const { return *icons_[index]; }
  size_t count() const { return icons_.size(); }
  // Shows a single cost, and how much of it is `owned`.
  static void show(Node& icon, const RewardItem& cost, int64_t owned, AmountText amountText = numberText);

 private:
  std::vector<Node*> icons_;
  AmountText amountText_;
};
