// The talents of the war books: each makes some kinds of soldiers stronger. They are grouped in classes. Some are
// formations, which say who strikes first. One in each class can be in use; the first one in the server's list decides.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

struct TalentInfo {
  enum State { IN_USE = 0, AT_REST = 1 };  // only formations can be at rest
  int talentId = 0, talentLv = 0, talentState = IN_USE;
  FIELDS(talentId, talentLv, talentState)
};

namespace AppEvent {
inline constexpr Event<> PROXY_TALENT_UPDATE;
inline constexpr Event<int> PROXY_TALENT_UPDATE_SINGLE;  // the talent that was learnt or raised
inline constexpr Event<> PROXY_TALENT_USED;              // another formation fights from now on
}  // namespace AppEvent

class TalentProxy final : public BasicProxy {
 public:
  TalentProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const TalentInfo* getTalentInfoById(int talentId) const;  // null: the player hasn't learnt it
  // What the learnt talents add to the attributes of a kind of soldier, by SoldierDefine.
  const std::map<int, double>& getSoldierPowerMap(int soldierTypeId) const;
  // The icon, from 1 on, for who strikes first by the formation in use (BattleProxy::getFirstAtkArr).
  int getCurSequenceIcon() const;

  static Row getWarBookConfById(int talentId);
  static Row getWarBookUpgradeByIdLv(int talentId, int level);
  static int getUnlockNumByClass(int talentClass);  // how many talents of the class the player may learn
  static int getWarBookParameter();                 // the gold that a reset costs

  // Requests. They return false while another one has no answer.
  bool levelUp(int talentId);
  bool resetTalents();
  bool use(int talentId);

  // What the server is asked, and what it tells by itself.
  enum Command {
    TALENTS_CHANGED = 390000,
    RAISE_TALENT = 390001,
    RESET_TALENTS = 390002,
    USE_FORMATION = 390003,
  };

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
