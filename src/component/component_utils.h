// Small pieces that many screens show alike.
#pragma once
#include <vector>

#include "component/item_look.h"

class ListView;
class Node;

class ComponentUtils {
 public:
  // Item icons with their names, in rows of five, each row in the middle. The popup around the list ("rewardRow" is its
  // model) grows with them up to four rows; more of them scroll.
  static void renderAllGoods(ListView& list, Node& popup, const std::vector<RewardItem>& rewards);

  // "7/5": what the player has of what is needed, in green or red. For IconOptions::num.
  static RichLine ownedOfNeeded(int64_t owned, int64_t needed);

  // On "stars" of a layout: so many are lit, the others up to `most` are not.
  static void renderStar(Node& stars, int count, int most = 5);
};
