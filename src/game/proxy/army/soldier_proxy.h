// The soldiers in the city, and the wounded who wait to be healed. Teams away from home are MarchProxy's, the teams that
// can be formed TroopPowerProxy's, those that the server remembers TeamProxy's.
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
inline constexpr Event<> PROXY_SOLIDER_MOFIDY;
inline constexpr Event<> BAD_SOLDIER_LIST_UPDATE;
}  // namespace AppEvent

class SoldierProxy final : public BasicProxy {
 public:
  SoldierProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  int getSoldierCountById(int typeId) const { return soldiers_.of(typeId); }
  const std::map<int, int>& getTotalSoldierList() const { return soldiers_.all(); }  // how many there are of each kind
  void updateSoldiersList(const std::vector<SoldierInfo>& infos);

  // The soldiers who are left when the team has its men, the best kinds first. Tells the player when nobody is left.
  std::vector<SoldierInfo> onShowEveryPosCount(const TeamSlots& team) const;

  const std::vector<WoundedSoldierInfo>& getBadSoldiersList() const { return wounded_; }
  enum class HealFor { GOLD = 1, SILVER };
  bool heal(int typeId, HealFor price);  // typeId 0: the wounded of all kinds

  static int getModelId(int typeId);

 private:
  struct Wounded {
    int rs = 0;
    std::vector<WoundedSoldierInfo> soldiers;
    FIELDS(rs, soldiers)
  };
  void onBadSolidersListResp(const Wounded& now);

  HeldCounts soldiers_;
  std::vector<WoundedSoldierInfo> wounded_;
};
