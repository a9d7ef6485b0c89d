// The heroes that the player owns, and the pieces that heroes are made of.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct HeroInfo {
  int64_t heroDbId = 0;
  int heroId = 0;  // 0 or below: gone
  int heroLv = 0, heroExp = 0, heroStar = 0;
  int heroPosition = 0;  // 1 to 6 in the lineup, 0 outside
  int num = 0;           // of a stack of experience cards
  FIELDS(heroDbId, heroId, heroLv, heroExp, heroStar, heroPosition, num)
};

// Heroes that have just joined; their reveal shows them.
struct HeroGetOpen {
  std::vector<HeroInfo> heros;
};

class HeroProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const HeroInfo* getInfoById(int64_t heroDbId) const { return heroes_.find(heroDbId); }
  int getHeroNumById(int heroId) const;  // with the stacks
  static bool isExpCar(const HeroInfo& hero);
  void updateHeroInfo(const std::vector<HeroInfo>& infos) { heroes_.update(infos); }
  int getHeroPieceNumByID(int typeId) const { return pieces_.of(typeId); }
  void updateHeroPieceInfos(const std::vector<PieceInfo>& infos) { pieces_.update(infos); }

 private:
  HeldRecords<&HeroInfo::heroDbId, &HeroInfo::heroId> heroes_;
  HeldCounts pieces_;
};
