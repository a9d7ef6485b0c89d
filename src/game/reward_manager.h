// What rewards and costs are called and look like, and what the reward groups of tables hold.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "framework/table.h"
#include "game/game_power_config.h"

// How a thing of some kind is shown.
struct KindIconInfo {
  Row row{};           // in the table of its kind, if that has one
  std::string name{};  // the id, if the table lacks the thing
  std::string iconFolder{};
  int icon = 0;       // the picture's number in that folder
  int color = 1;      // the quality
  std::string url{};  // the picture's path
};

struct RewardShowInfo : RewardItem {
  KindIconInfo shown;
};

// Rewards of which a player may choose some.
struct ChoiceRewardGroup {
  struct Entry : RewardItem {
    int ID = 0;  // of its row in ChoiceContentConfig
    // The attribute of which the role has too little, and how much is needed. 0 in `canGets`.
    int Power_value = 0, needLv = 0;
  };
  int icon = 0;
  int choicenum = 0;  // how many the player may choose
  std::vector<Entry> canGets{}, cannotGets{};
};

class RewardManager {
 public:
  static KindIconInfo getConfigByPowerAndID(int kind, int typeId);
  static RewardShowInfo getRewardConfig(const RewardItem& reward);
  static bool isShown(const RewardItem& gain);  // whether the player is shown that he has gained it
  // The first reward of a row of FixRewardConfig.
  static std::optional<RewardShowInfo> getRewardConfigById(int fixRewardId);

  // The rewards of a group, which is a list of ids of FixRewardConfig: all of them, or the first one of each row.
  static std::vector<RewardItem> rewardGroupToArray(const std::vector<int>& group);
  static std::vector<RewardItem> getFirstOfEach(const std::vector<int>& group);

  // What the player may choose from, by a row of ChoiceRewardConfig.
  static ChoiceRewardGroup getAddedRewardById(int choiceRewardId);
  static RewardItem contentOf(Row choice);  // a row of ChoiceContentConfig
};
