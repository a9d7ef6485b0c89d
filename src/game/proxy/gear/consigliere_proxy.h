// The advisers that the player has recruited. One of them may lead a team: its posts then hold more soldiers.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct AdviserInfo {
  Id id;
  int typeId = 0;  // 0: gone
  int lv = 0;      // stars
  int pos = 0;     // the office that he holds; 0: free to lead a team
  FIELDS(id, typeId, lv, pos)
};

struct RecruitCostInfo {  // of one kind of gold; 0 is free
  int onceprice = 0, fiveprice = 0;
  FIELDS(onceprice, fiveprice)
};

class ConsigliereProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<Id, AdviserInfo>& getAdvisers() const { return advisers_.all(); }
  const AdviserInfo* getInfoById(Id id) const { return advisers_.find(id); }
  std::vector<AdviserInfo> getFreeInfos() const;  // who hold no office; the best kinds first
  void onNewInfoResp(const std::vector<AdviserInfo>& infos);
  bool getFreeState() const;  // one can be recruited for free

  // Tables. The level row has what rises with the stars: command, fightrank, firstnum, property, resolve, skillID.
  static Row getDataById(int typeId);
  static Row getLevelRow(int typeId, int lv);
  // How many more soldiers each post of his team holds. 0 without him.
  static int getAdviserCommand(int typeId, int lv) { return getLevelRow(typeId, lv).num("command"); }
  int getAdviserCommand(Id id) const;

  Id getMaxConsu() const;               // the best who is free to lead a team; zero: none
  double getAdviserFight(Id id) const;  // what he adds to each post of his team
  int getAdviserFirstnum(Id id) const;  // what he adds to its first-attack value

 private:
  std::vector<RecruitCostInfo> costs_;
  HeldRecords<&AdviserInfo::id, &AdviserInfo::typeId> advisers_;
};
