// The army: the soldiers in the city, the wounded, and the teams on the march.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct SoldierInfo {
  int typeid_ = 0, num = 0;
  FIELDS(typeid_, num)
};
struct WoundedSoldierInfo {
  int typeid_ = 0, num = 0;
  FIELDS(typeid_, num)
};
struct TaskTeamInfo {
  static constexpr int STATIONED = 6;  // a guest's, in the player's city
  int64_t id = 0;
  int type = 0;
  FIELDS(id, type)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_SOLIDER_MOFIDY{"proxy_solider_mofidy"};
}

class SoldierProxy final : public BasicProxy {
 public:
  SoldierProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  int getSoldierCountById(int typeId) const { return soldiers_.of(typeId); }
  const std::map<int, int>& getTotalSoldierList() const { return soldiers_.all(); }  // counts by kind
  void updateSoldiersList(const std::vector<SoldierInfo>& infos);
  const std::vector<WoundedSoldierInfo>& getBadSoldiersList() const { return wounded_; }
  const std::vector<TaskTeamInfo>& getTaskTeamInfo() const { return teams_; }
  int getAttackPlayerTimes() const { return attackPlayerTimes_; }  // how often the player has attacked others

 private:
  int teamRedPoint() const;

  HeldCounts soldiers_;
  std::vector<WoundedSoldierInfo> wounded_;
  std::vector<TaskTeamInfo> teams_;
  int attackPlayerTimes_ = 0;
};
