// Before something rises that costs more than the player has: what he lacks can be bought with gold, if the shop sells it.
//
//   void X::onStarUp() { CommonLvUpEnough(this, &X::nextStar); }       // std::optional<LevelUpOffer> X::nextStar() const
#pragma once
#include <vector>

#include "component/widget/question.h"
#include "game/game_power_config.h"

struct LevelUpOffer {
  About of;                         // who or what rises, and from which level
  std::vector<RewardItem> missing;  // what is missing for it
  int question = 0;                 // a text with places for the names of that, the gold, and the names again
  Handler<void()> onGo;
};

// Goes on at once when there is nothing to pay, and asks first otherwise. The function says what can rise now, or nothing,
// as it does for a Question.
void CommonLvUpEnough(const Handler<std::optional<LevelUpOffer>()>& next);
template <class X>
void CommonLvUpEnough(X* by, std::optional<LevelUpOffer> (X::*next)() const) {
  CommonLvUpEnough(handler(by, [by, next] { return by->isSeen() ? (by->*next)() : std::nullopt; }));
}
