// The short shows of what the player has just gained. A model asks the screen for one: GameUi::playAnimation.
#pragma once
#include <cstdint>
#include <vector>

#include "game/game_power_config.h"

struct GainAnimation {
  enum Type {
    BagFreshFly,         // the rewards rise one after another
    CapactityAnimation,  // the fighting power rolls from the old number to the new one
    GetGoodsEffect,      // a list of the rewards flies into the bag
    GetPropAnimation,    // a popup with the rewards
    LevelUpAnimation,
    GuideRewardEffect,  // the new player's gift, always the same
  };
  Type type{};
  std::vector<RewardItem> rewards = {};
  int64_t fightingOldVar = 0, fightingVar = 0;  // the two numbers of a CapactityAnimation
};
