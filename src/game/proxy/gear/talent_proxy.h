// The talents of the war books: each makes some kinds of soldiers stronger.
#pragma once
#include "game/proxy/basic_proxy.h"

class TalentProxy final : public BasicProxy {
 public:
  // What the learnt talents add to the attributes of a kind of soldier, by SoldierDefine. Nothing yet.
  std::map<int, double> getSoldierPowerMap(int /*soldierTypeId*/) const { return {}; }
};
