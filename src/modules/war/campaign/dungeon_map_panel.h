// The map of a chapter or an adventure, with the stars won there and what they are worth.
#pragma once
#include "modules/war/campaign/dungeon_module.h"
#include "modules/war/campaign/stage_award.h"
#include "modules/war/campaign/stage_map.h"
#include "platform/scene/text.h"

class DungeonMapPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DungeonMapPanel";
  static constexpr int CITIES = 12;
  explicit DungeonMapPanel(const PanelPlace& place);
  void attack(const Handler<void()>& start);  // calls `start` when armies have run up to the stage
  void leave();

 private:
  struct Box {
    Node& root;
    Button& btn = root.find("btn");
    Effect* glow = nullptr;
  };
  const DungeonModule& campaign() const { return module<DungeonModule>(); }
  TableName stages() const {
    return campaign().target().isChapter() ? ConfigData::EventConfig : ConfigData::AdventureEventConfig;
  }
  void showDungeon();  // as DungeonProxy knows it now
  void onInfo(const DungeonDetailInfo& info);
  void showBoxes();
  void showCount();  // the energy, or the challenges left today
  void onTimes(const ChallengeTimesAnswer& answer);
  void onFirstPass(const ResultAnswer& push);
  void onRole();
  float percentFor(int place) const;  // the place of the road that shows that stage
  void onShowHandler() override;
  void onHideHandler() override { endShows(); }
  void endShows();
  void drawCity(const CampaignStage& stage, int place, bool isOpen);
  void drawDrop(Node& city, const CampaignStage& stage);
  void showNext(int place);
  void liftFog();
  void onCity(CampaignStage stage, const Tap& tap);
  void onBox(int number);
  void onBuy();
  void askForNextChapter(const EffectTurn& turn);
  void toHub();

  StageMap& map_ = StageMap::on(find("map"));
  std::vector<Box> boxNodes_ = findNumbered<Box>("strip/box", 3);
  StageAward award_{map_, find("strip")};
  int openStages_ = 0;
  int tappedPlace_ = 0;       // of the stage that the player is about to fight for
  bool isAttacking_ = false;  // armies run up to the stage
};
