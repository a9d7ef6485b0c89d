// A campaign's chapter, or an adventure: which of them, DungeonProxy knows (setCurrType). From its map the player goes to
// a stage, prepares his team and fights; the battle covers the map, and leaves a star or two on it.
#pragma once
#include "component/screen/basic_module.h"
#include "framework/table.h"
#include "game/proxy/war/dungeon_proxy.h"

// A stage as the player finds it on the map.
struct CampaignStage {
  Row row;       // EventConfig or AdventureEventConfig
  int star = 0;  // won there so far
  bool operator==(const CampaignStage&) const = default;
};

class DungeonModule : public BasicModule {
 public:
  DungeonModule();
  static bool isChapter() { return proxy<DungeonProxy>().getCurrType().type == DungeonTarget::CHAPTER; }
  static Row dungeon();  // the row of the one shown
  void openSortie(const CampaignStage& stage);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onRefused();
};
