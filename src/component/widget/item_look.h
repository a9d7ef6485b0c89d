// How anything that can be won, paid or owned is shown and what is said of it.
#pragma once
#include <string>

#include "game/game_power_config.h"
#include "platform/core/rich_text.h"

// How a screen changes the usual icon. Kinds without a table (GamePowerConfig::Other ...) are wholly described here.
struct IconOptions {
  bool showNum = true, showName = false;
  bool showFrame = true;  // of the item's quality
  bool fullNum = false;   // 12500 instead of 12.5K, and also 0
  bool isRes = false;     // the small picture of a resource, without a frame
  RichLine num = {};      // is shown instead of the count
  // What luck has multiplied a reward by, and the picture of that figure.
  int multiple = 1;
  std::string mulUrl = {};
  // How far an ordnance part is strengthened, and how often it was remoulded. -1: neither is shown.
  int strgthlv = -1, remoulv = -1;
  int64_t heroDbId = 0;     // of the player's own hero
  double effectDelay = 0;   // ms before the gleam of its quality begins
  std::string folder = {};  // of its picture, if not the usual one

  // These describe kinds without a table.
  std::string name = {}, dec = {};
  int quality = 0, icon = 0;

  // What the tip shows that a tap opens.
  bool isTouchable = true, isShareable = true;
  bool tipShowsOwned = false;  // true: how many the player has, even if that changes while he reads the tip
  std::string tipNum = {};     // is shown in the tip instead of the count
  std::string otherInfo = {};  // a further line
  bool operator==(const IconOptions&) const = default;
};

struct ItemLook {
  std::string name = {}, url = {};
  int quality = 1;
  RichLabelLines dec = {};
  std::string word = {};    // stands before the count, as "碎" for pieces
  std::string effect = {};  // the gleam of its quality

  static ItemLook of(const RewardItem& item, const IconOptions& options = {});
};
