// Help with upgrades among the members of a legion: whom the player has asked, and who asks him.
#pragma once
#include <set>

#include "game/proxy/basic_proxy.h"

class LegionHelpProxy final : public BasicProxy {
 public:
  void resetAttr() override {
    BasicProxy::resetAttr();
    asked_.clear();
  }

  // For the player's own buildings.
  bool isBuildingHelped(int index, int buildingType) const { return !asked_.contains({buildingType, index}); }
  void addHelpInfos(int index, int buildingType) { asked_.emplace(buildingType, index); }
  void deleteHelpInfos(int index, int buildingType) { asked_.erase({buildingType, index}); }

 private:
  std::set<std::pair<int, int>> asked_;
};
