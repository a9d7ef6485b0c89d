// Help with upgrades among the members of a legion: whom the player has asked, and who asks him.
#pragma once
#include <set>

#include "game/proxy/basic_proxy.h"

struct LegionHelpInfo {
  Id id = {};  // of the call
  std::string name = {};
  int buildtype = 0;
  int64_t time = 0;  // seconds that were left when it came
  int helpnum = 0;
  std::string helpname = {};  // who helped last
  int icon = 0;
  Id playerId = {};
  FIELDS(id, name, buildtype, time, helpnum, helpname, icon, playerId)
  double end = 0;  // by the client's clock
  bool isOwn() const;
};

namespace AppEvent {
inline constexpr Event<> PROXY_LEGION_HELP_POINT_UPDATE;  // the calls for help have changed
}

class LegionHelpProxy final : public BasicProxy {
 public:
  LegionHelpProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // For the player's own buildings. Despite its name, isBuildingHelped() is true while help with the upgrade can still
  // be asked for, which is possible once.
  bool isBuildingHelped(int index, int buildingType) const { return !asked_.contains({buildingType, index}); }
  void addHelpInfos(int index, int buildingType) { asked_.emplace(buildingType, index); }
  void deleteHelpInfos(int index, int buildingType) { asked_.erase({buildingType, index}); }

  // The calls of the whole legion.
  void askCalls() const { look<220500>(); }
  // The calls that still take help: the player's own first, then by type of building, as the game lists them. None
  // before the server has told.
  std::optional<std::vector<LegionHelpInfo>> getCalls() const;
  int isCanHelp() const;    // how many calls of others there are
  static int getMaxHelp();  // for one call
  static std::string nameOf(int buildingType);
  bool help(Id call);
  bool helpOthersBuildings();  // all of them; false when there is nobody to help

 private:
  void onLegionLeft();
  std::vector<Id> getOthers() const;
  void store(const std::vector<LegionHelpInfo>& infos);
  void forgetEnded();
  void thank(const LegionHelpInfo& call) const;
  enum class Who { ONE, ALL };
  struct Given;
  bool helpThese(Who who, const std::vector<Id>& calls);

  std::set<std::pair<int, int>> asked_;
  std::optional<std::vector<LegionHelpInfo>> calls_;
  std::set<Id> helped_;  // calls that the player has answered: a list that is still on its way doesn't bring them back
};
