// The talents of the war books: each makes some kinds of soldiers stronger. They are grouped in classes. Some are
// formations, which say who strikes first. One in each class can be in use; the first one in the server's list decides.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

struct TalentInfo {
  enum State { IN_USE = 0, AT_REST = 1 };  // matters only for formations
  int talentId = 0, talentLv = 0, talentState = IN_USE;
  FIELDS(talentId, talentLv, talentState)
};

namespace AppEvent {
inline constexpr Event<> PROXY_TALENT_UPDATE;
inline constexpr Event<int> PROXY_TALENT_UPDATE_SINGLE;  // the talent that has risen
inline constexpr Event<> PROXY_TALENT_USED;              // another formation fights from now on
}  // namespace AppEvent

class TalentProxy final : public BasicProxy {
 public:
  TalentProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const TalentInfo* getTalentInfoById(int talentId) const;  // null: not learnt
  // What the learnt talents add to the attributes of a kind of soldier, by SoldierDefine.
  const std::map<int, double>& getSoldierPowerMap(int soldierTypeId) const;
  int getCurSequenceIcon() const;  // who strikes first (BattleProxy::getFirstAtkArr), from 1 on

  static Row getWarBookConfById(int talentId);
  static Row getWarBookUpgradeByIdLv(int talentId, int level);
  static int getUnlockNumByClass(int talentClass);  // how many of the class may be learnt
  static int getWarBookParameter();                 // the gold that a reset costs

  // Requests. False when another one is under way.
  bool levelUp(int talentId);
  bool resetTalents();
  bool use(int talentId);

 private:
  struct Talents {
    std::vector<TalentInfo> talentInfo;
    FIELDS(talentInfo)
  };
  struct TalentAnswer {
    int rs = 0, talentId = 0;
    FIELDS(rs, talentId)
  };
  void onTalentsResp(const Talents& all);
  void onLevelUpResp(const TalentAnswer& answer);
  void onUseResp(const TalentAnswer& answer);
  void countPowers();

  std::vector<TalentInfo> talents_;
  std::map<int, std::map<int, double>> powers_;  // by kind of soldier, then by attribute
};
