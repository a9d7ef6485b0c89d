// What the player is asked before he ends what a building is doing. The question is about the upgrade or order that he
// saw: once that is over there is nothing to offer, even if another one has taken its place.
#pragma once
#include <optional>

#include "component/widget/question.h"
#include "game/proxy/city/building_proxy.h"

struct RunningUpgrade {
  BuildingPos at;
  int level = 0;  // from which it rises
};
struct RunningOrder {
  BuildingPos at;
  ProductionInfo info;
};

std::optional<Offer> cancelUpgradeOffer(const RunningUpgrade& upgrade);
std::optional<Offer> cancelOrderOffer(const RunningOrder& order);
std::optional<Offer> speedUpForGoldOffer(const RunningOrder& order);
