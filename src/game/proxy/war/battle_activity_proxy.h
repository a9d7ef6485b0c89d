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
  int state = CLOSED;
  int realState = 0;  // of the legion war only: LegionMeleeInfo::State
  int isLegion = 0;   // not 0: legions fight in it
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
  bool isUnlocked(ServerAction kind) const;  // whether the server has listed the activity and not disabled it
  // How far the legion war has come: LegionMeleeInfo::State.
  int onGetWarlordsWorldState() const;
  void setWarlordsWorldState(int state);
  // Closes an activity that has ended before the server's next list says so.
  void updateActivityState(int activityId);

  // `countRewards` returns how many rewards wait in an activity. The model that sets it calls updateRedPoint() whenever
  // their number changes.
  void setRewardCounter(ServerAction kind, const Handler<int()>& countRewards) { rewardCounters_[kind] = countRewards; }
  void updateRedPoint();
  int getRedPointNum(int activityId) const;

  enum Command { ACTIVITIES_CHANGED = 310000 };

 private:
  void updateInfos(const std::vector<ServerActivityInfo>& infos);
  int sumRedPoints() const;

  std::map<int, ServerActivityInfo> activities_;
  std::map<ServerAction, Handler<int()>> rewardCounters_;
};
