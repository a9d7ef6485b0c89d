// A campaign's chapter, or an adventure. From its map the player goes to a stage, prepares his team and fights; the
// battle covers the map, and leaves up to three stars on it.
#pragma once
#include "component/screen/basic_module.h"
#include "framework/table.h"
#include "game/proxy/war/dungeon_proxy.h"

// A stage as the player finds it on the map.
struct CampaignStage {
  Row row;       // of EventConfig or AdventureEventConfig
  int star = 0;  // won there so far
  bool operator==(const CampaignStage&) const = default;
};

// A star box, which opens when the player has won enough stars.
struct StarBox {
  enum State { LOCKED, TAKEN, FULL };
  int number = 0;  // counted from 1
  int neededStars = 0;
  State state = LOCKED;
  std::vector<int> rewards = {};  // rows of FixRewardConfig
};

class DungeonModule : public BasicModule {
 public:
  DungeonModule();
  const DungeonTarget& target() const { return target_; }
  Row dungeon() const;                       // the target's row in its table
  int ground() const;                        // the number of its picture, for StageMap
  const DungeonDetailInfo* details() const;  // null until the server has sent them
  std::vector<StarBox> starBoxes() const;
  // A sweep fights again for a stage that was won before. Nobody watches the fight.
  void openSortie(const CampaignStage& stage, bool sweeps = false);

 private:
  void readGround(const ExtraMsg& extraMsg) override;
  void chooseTarget(const ExtraMsg& extraMsg);
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onHideModule() override;

  DungeonTarget target_;
};
