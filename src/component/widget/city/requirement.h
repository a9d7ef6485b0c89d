// What the next level of a building or a science needs, beside what the player has of it.
#pragma once
#include "framework/table.h"
#include "game/game_power_config.h"
#include "platform/scene/button.h"

struct Requirement {
  explicit Requirement(const RewardItem& item);
  // What it takes to leave a building's level, whose row this is: at the table's prices, or with the player's discounts.
  static std::vector<Requirement> of(Row level);
  static std::vector<Requirement> forPlayer(Row level);
  // The same for a science and its row of ScienceLvConfig, with the player's discounts.
  static std::vector<Requirement> ofScience(Row level);

  // The goods among them, without the levels, with the player's discounts.
  static std::vector<RewardItem> priceOf(Row level);  // of a building
  static std::vector<RewardItem> priceOfScience(Row level);

  // Whether a building's level is needed, not an amount of goods.
  bool isLevel() const;
  bool isMet() const { return needed.num <= owned; }

  // Two are equal if they are about the same thing, however much of it.
  bool operator==(const Requirement& o) const {
    return needed.power == o.needed.power && needed.typeid_ == o.needed.typeid_;
  }

  RewardItem needed;
  int64_t owned = 0;
};

// How a list shows it: the style "requirement".
struct RequirementRow {
  Node& root;
  Node& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& need = root.find("needTxt");
  Text& ownedTxt = root.find("heldTxt");
  Text& mark = root.find("markTxt");
  Button& addBtn = root.find("addBtn");  // for lists where the player can get what is missing
  void show(const Requirement& requirement);
  // To be called after show(): ticks the requirement, and no longer shows what the player has.
  void showPaid();
};
