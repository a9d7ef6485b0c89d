// Help with upgrades among the members of a legion: whom the player has asked, and who asks him.
#pragma once
#include <set>

#include "game/building_config.h"
#include "game/proxy/basic_proxy.h"

struct LegionHelpInfo {
  Id id = {};             // the call's
  std::string name = {};  // the player who calls
  int buildtype = 0;
  int64_t time = 0;           // seconds that the upgrade still took when the call came
  int helpnum = 0;            // how many members have helped
  std::string helpname = {};  // the member who helped last
  int icon = 0;
  Id playerId = {};
  FIELDS(id, name, buildtype, time, helpnum, helpname, icon, playerId)
  double end = 0;      // when the upgrade ends, by Clock::seconds
  bool isOwn() const;  // whether the player himself calls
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
  bool isBuildingHelped(BuildingPos pos) const { return !askedBuildings_.contains(pos); }
  void addHelpInfos(BuildingPos pos) { askedBuildings_.insert(pos); }
  void deleteHelpInfos(BuildingPos pos) { askedBuildings_.erase(pos); }

  // The calls of the whole legion.
  void askCalls() const { query<GET_CALLS>(); }
  // The calls that still take help: the player's own first, then by type of building, as the game lists them. None
  // until the server has sent them.
  std::optional<std::vector<LegionHelpInfo>> getCalls() const;
  int isCanHelp() const;    // how many calls of others there are
  static int getMaxHelp();  // how often a call can be helped
  bool help(Id call);
  bool helpOthersBuildings();  // helps with all calls of others; false when there are none

  // What the server is asked, and what it tells by itself.
  enum Command { GET_CALLS = 220500, HELP = 220501, CALLS_CHANGED = 220502 };

 private:
  void onLegionLeft();
  std::vector<Id> getOthers() const;
  void storeCalls(const std::vector<LegionHelpInfo>& infos);
  void removeEndedCalls();
  void announceFirstHelper(const LegionHelpInfo& call) const;
  enum class Scope { ONE, ALL };
  struct SentHelp;
  bool helpWithCalls(Scope scope, const std::vector<Id>& calls);

  std::set<BuildingPos> askedBuildings_;  // for whose upgrade the player has asked for help
  std::optional<std::vector<LegionHelpInfo>> calls_;
  // Calls that the player has helped with. A list that is still on its way doesn't bring them back.
  std::set<Id> helped_;
};
