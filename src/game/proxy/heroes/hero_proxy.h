// The heroes that the player owns, and the pieces that heroes are made of.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"
#include "platform/core/color.h"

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
  static constexpr int maxNum = 200;     // outside the lineup
  int getAllHeroNum() const;             // who are there; a stack counts as one
  struct HeroName {
    std::string name;
    Color color;
  };
  static HeroName getHeroName(int heroId);
  HeroName getHeroNameByPos(int position) const;  // of the lineup
  static bool isExpCar(const HeroInfo& hero);
  void updateHeroInfo(const std::vector<HeroInfo>& infos) { heroes_.update(infos); }
  // What the hero on a place of the lineup adds to the post of a team that he leads: fighting power under that adviser,
  // and first-attack value. Nothing yet: heroes have no attributes so far.
  double getHeroFight(int /*position*/, Id /*adviser*/ = {}) const { return 0; }
  int getFirstnum(int /*position*/) const { return 0; }
  int getHerosCommand() const { return 0; }                                  // of the whole lineup
  const std::map<int, int>& getAllFormation() const { return formations_; }  // levels by formation; empty so far
  int getHeroPieceNumByID(int typeId) const { return pieces_.of(typeId); }
  void updateHeroPieceInfos(const std::vector<PieceInfo>& infos) { pieces_.update(infos); }

 private:
  HeldRecords<&HeroInfo::heroDbId, &HeroInfo::heroId> heroes_;
  HeldCounts pieces_;
  std::map<int, int> formations_;
};
