// To raise a thing costs goods. Those that are missing are bought with gold on the way, if the shop sells them:
//
//   // {}不足，是否花费{}元宝购买{}并升星？
//   return offerForMissing({.key = {id, star}, .onYes = ...}, costs, 290017);
#pragma once
#include <vector>

#include "component/widget/question.h"
#include "game/game_power_config.h"

// `questionText` is the number of a text with places for the names of what is missing, the gold, and the names again.
Offer offerForMissing(Offer offer, const std::vector<RewardItem>& costs, int questionText);
