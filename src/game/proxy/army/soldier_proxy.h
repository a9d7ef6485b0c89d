// The soldiers in the city, and the wounded who wait to be healed. Teams away from home belong to MarchProxy. The teams
// that can be formed belong to TroopPowerProxy, and those that the server remembers to TeamProxy.
#pragma once
#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct SoldierInfo {
  int typeid_ = 0, num = 0;
  FIELDS(typeid_, num)
};
struct WoundedSoldierInfo {
  int typeid_ = 0, num = 0;
  int repairMoney = 0;  // how much gold it costs to heal all of them
  int repairCrys = 0;   // or how much silver
  FIELDS(typeid_, num, repairMoney, repairCrys)
};

namespace AppEvent {
inline constexpr Event<> PROXY_SOLIDER_MOFIDY;     // the number of soldiers in the city has changed
inline constexpr Event<> BAD_SOLDIER_LIST_UPDATE;  // the wounded have changed
}  // namespace AppEvent

class SoldierProxy final : public BasicProxy {
 public:
  SoldierProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  int getSoldierCountById(int typeId) const { return soldiers_.numOf(typeId); }
  const std::map<int, int>& getTotalSoldierList() const { return soldiers_.all(); }  // how many there are of each kind
  void updateSoldiersList(const std::vector<SoldierInfo>& infos);

  // The soldiers who stay in the city when the team has its men, the best kinds first. If nobody stays, the player is
  // told so.
  std::vector<SoldierInfo> onShowEveryPosCount(const TeamSlots& team) const;

  const std::vector<WoundedSoldierInfo>& getBadSoldiersList() const { return wounded_; }
  enum class HealFor { GOLD = 1, SILVER };
  bool heal(int typeId, HealFor price);  // typeId 0: the wounded of all kinds

  static int getModelId(int typeId);

  // What the server tells by itself, and what it is asked.
  enum Command { WOUNDED_CHANGED = 40001, HEAL = 40002 };

 private:
  struct Wounded {
    int rs = 0;
    std::vector<WoundedSoldierInfo> soldiers;
    FIELDS(rs, soldiers)
  };
  void onBadSolidersListResp(const Wounded& answer);

  HeldCounts soldiers_;
  std::vector<WoundedSoldierInfo> wounded_;
};
