// Plays the shows of what the player has just gained (game/gain_animation.h), on the pop layer. Most of them wait for
// their turn in the effect queue.
#pragma once
#include <memory>

#include "game/effect_turn.h"
#include "game/gain_animation.h"
#include "platform/core/handler.h"

class Reveal;

class AnimationFactory : public Owner {
 public:
  void play(const GainAnimation& gain);
  // Lets rewards fly into the bag (GetGoodsEffect). `multiples` says what luck has multiplied each of them by.
  static void flyRewards(const std::vector<RewardItem>& rewards, const std::vector<int>& multiples = {});

 private:
  void rise(const std::shared_ptr<Reveal>& reveal, size_t column, const EffectTurn& turn);
  void showLevelUp(const EffectTurn& turn);
  void showGuideReward();
};
