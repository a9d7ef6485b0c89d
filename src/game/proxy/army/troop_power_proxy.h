// How strong the player's soldiers and teams are, as the client estimates it; the server decides the battles. Which
// posts of a team are open, how many men they hold, and the best teams that can be formed.
//
// Nobody has to ask for a new estimate: whatever changes what a soldier is worth calls soldierMaxFightChange, and the
// next question works it out.
#pragma once
#include <array>

#include "game/player_power_define.h"
#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"

// A soldier's attributes by the ids of SoldierDefine.
using SoldierPowerList = std::array<double, SoldierDefine::POWER_damArmor + 1>;

class TroopPowerProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void soldierMaxFightChange();

  // One soldier. What formations and talents add counts only if the player has soldiers of this kind (isHeld).
  SoldierPowerList getPowerListValue(int typeId, bool isHeld = true) const;
  struct Unit {
    double fight = 0;
    int64_t load = 0;
  };
  const Unit& getFightAndWeightByItem(int typeId) const;
  double getOneSoldierFightById(int typeId) const { return getFightAndWeightByItem(typeId).fight; }
  int64_t getOneSoldierWeightById(int typeId) const { return getFightAndWeightByItem(typeId).load; }

  // One post of a team under an adviser.
  int getPostCap(Id adviser) const;                // how many men it holds
  double getPosFight(int post, Id adviser) const;  // its fighting power while no soldiers stand there
  // Its fighting power with these soldiers. The hero's treasures count even without him.
  double getPosAllFight(const TeamSlot& slot, Id adviser, bool withHero = true) const;
  int getPosFirstNum(int post) const;  // first-attack value: the team with more of it strikes first
  int getTotalFirstnum() const;        // the sum of all open posts
  struct Opening {
    bool isOpen = false;
    std::string needs = {};  // what opens the post: 官邸40
  };
  Opening isTroopsOpen(int post) const;
  std::vector<int> getTroopsOpenPosList() const;

  // The strongest team and the one that carries most, of the soldiers in the city.
  const TeamSlots& getMaxFight(Id adviser) { return findBestTeams(adviser).strongest; }
  const TeamSlots& getMaxWeight(Id adviser) { return findBestTeams(adviser).heaviest; }

 private:
  struct BestTeams {
    Id adviser;
    std::vector<int> openPosts;
    TeamSlots strongest = {}, heaviest = {};
  };
  const BestTeams& findBestTeams(Id adviser);

  // What was worked out since the last soldierMaxFightChange:
  mutable std::map<int, Unit> units_;  // by kind of soldier
  std::optional<BestTeams> bestTeams_;
};
