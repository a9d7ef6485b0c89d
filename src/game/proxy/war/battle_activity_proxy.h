// The battles and exams that the server opens for everybody, and what waits for the player in each.
#pragma once
#include "game/proxy/basic_proxy.h"

enum class ServerAction {
  WORLD_BOSS = 201,
  LEGION_WAR,
  PROVINCIAL_EXAM,
  PALACE_EXAM,
  LORDCITY_BATTLE,
  REBELS,
  EMPEROR_CITY,
};

struct ServerActivityInfo {
  enum State { CLOSED, OPEN, DISABLED };
  int activityId = 0;
  ServerAction type{};
  std::string name, info;
  int icon = 0;
  int state = CLOSED, realState = 0;  // realState: LegionMeleeInfo::State, for the legion war
  int isLegion = 0;                   // not 0: legions fight
  FIELDS(activityId, type, name, info, icon, state, realState, isLegion)
};

namespace AppEvent {
inline constexpr Event<> PROXY_BATTLE_ACTIVITY_UPDATE;
}

class BattleActivityProxy final : public BasicProxy {
 public:
  BattleActivityProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<int, ServerActivityInfo>& getActivityInfo() const { return activities_; }
  const ServerActivityInfo* getBattleActivityByType(ServerAction kind) const;
  std::vector<ServerActivityInfo> getLegionFightActivity() const;
  bool isUnlocked(ServerAction kind) const;  // known, and not switched off
  int onGetWarlordsWorldState() const;       // of the legion war: LegionMeleeInfo::State
  void setWarlordsWorldState(int state);
  void updateActivityState(int activityId);  // closes it: it has ended before its time

  // `number` counts the rewards that wait in an activity. Whoever sets it calls updateRedPoint() when they change.
  void setCounter(ServerAction kind, const Handler<int()>& number) { counters_[kind] = number; }
  void updateRedPoint();
  int getRedPointNum(int activityId) const;

 private:
  void updateInfos(const std::vector<ServerActivityInfo>& infos);
  int sumRedPoints() const;

  std::map<int, ServerActivityInfo> activities_;
  std::map<ServerAction, Handler<int()>> counters_;
};
