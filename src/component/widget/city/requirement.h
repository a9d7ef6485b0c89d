// What the next level of a building or a science needs, beside what the player has of it.
#pragma once
#include "framework/table.h"
#include "game/game_power_config.h"
#include "platform/scene/button.h"

struct Requirement {
  explicit Requirement(const RewardItem& item);
  static std::vector<Requirement> of(Row level);         // of a building, at the table's prices
  static std::vector<Requirement> forPlayer(Row level);  // the same at the player's
  static std::vector<Requirement> ofScience(Row level);  // of ScienceLvConfig, at the player's

  // The goods among them, at the player's prices.
  static std::vector<RewardItem> priceOf(Row level);  // of a building
  static std::vector<RewardItem> priceOfScience(Row level);

  bool isLevel() const;  // the level of a building, and no amount
  bool isMet() const { return needed.num <= held; }

  bool operator==(const Requirement& o) const {  // of the same thing, however much
    return needed.power == o.needed.power && needed.typeid_ == o.needed.typeid_;
  }

  RewardItem needed;
  int64_t held = 0;
};

// How a list shows it: the style "requirement".
struct RequirementRow {
  Node& root;
  Node& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& need = root.find("needTxt");
  Text& held = root.find("heldTxt");
  Text& mark = root.find("markTxt");
  Button& addBtn = root.find("addBtn");  // for lists that can do something about it
  void show(const Requirement& requirement);
  void showPaid();  // after show(): ticks it, and no longer tells what the player has
};
