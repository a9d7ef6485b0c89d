// The dice manor's tables. An activity names its settings, and these the prices, prizes and goods.
#pragma once
#include "framework/config_data_manager.h"

class RichManor {
 public:
  // The price of a roll. `randomTimes` is 0 for a turn's first one, and counts up each time that it is rolled again.
  static Row getRichManorPriceInfo(int priceID, int randomTimes = 0) {
    return ConfigDataManager::find(ConfigData::RichManorPriceConfig,
                                   {{"priceID", priceID}, {"randomTimes", randomTimes}});
  }
  // The prize for this many sixes.
  static Row getRichManorRewardInfo(int rewardGroup, int diceNum) {
    return ConfigDataManager::find(ConfigData::RichManorRewardConfig,
                                   {{"rewardGroup", rewardGroup}, {"diceNum", diceNum}});
  }
  static std::vector<Row> getRichManorChangeInfo(int exchangeID) {
    return ConfigDataManager::filter(ConfigData::RichManorChangeConfig, {{"exchangeID", exchangeID}});
  }
  // Whether there is a limit to how many times it can be exchanged.
  static bool isTimeLimit(Row exchange) { return exchange.num("exchangeLimit") != 0; }
};
