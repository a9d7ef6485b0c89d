// Small pieces that many screens show alike.
#pragma once
#include <vector>

#include "component/widget/item_look.h"
#include "framework/string_utils.h"
#include "platform/core/handler.h"

class EditBox;
class ListView;
class Node;
class Sprite;
class Text;

class ComponentUtils {
 public:
  // Item icons with their names, in rows of five ("rewardRow" is the list's model), each row in the middle.
  static void renderAllGoods(ListView& list, const std::vector<RewardItem>& rewards);

  // What comes back for something that the player gives away, in the list of a "ResolvePopup".
  static void renderReturns(ListView& list, const std::vector<RewardItem>& goods);

  // Rewards with their names, on "reward1" and so on of a layout ("rewardCell"); places that are left over are hidden.
  static void renderRewards(Node& place, const std::vector<RewardItem>& rewards);

  // One of the goods as a row: "resolveCell" of a layout.
  static void renderGood(Node& cell, const RewardItem& good);

  // "7/5": how much the player has of what is needed, in green or red. For IconOptions::num.
  using AmountText = std::string (*)(double);  // writes an amount in full, or in a short form
  static RichLine ownedOfNeeded(int64_t owned, int64_t needed, AmountText amountText = StringUtils::formatNumberByK);

  // Shows `total` of a layout's "stars", the first `count` of them lit. If more are lit, all these are shown.
  static void renderStar(Node& stars, int count, int total = 5);

  // A place in a ranking: the first three have a medal in place of their number.
  static void renderPlace(Sprite& medal, Text& number, int place);
  static std::string placeText(int64_t place);      // its number, or 未上榜 for a player without a place
  static void colorByPlace(Text& name, int place);  // the first three names are orange, purple and blue

  // A red frame blinks over everything. If it blinks `forever`, it is returned, and the caller removes it. Otherwise it
  // removes itself, and null is returned.
  static Node* playFullScreenWarningAction(Node& parent, int times = 1, bool forever = false);

  // For a box whose text others will read: once confirmed, it shows the text without forbidden words and without
  // characters that phones can't draw. Then `onReturn` is called.
  static void editBoxFilterWorld(EditBox& box, const Handler<void()>& onReturn = {});
};
