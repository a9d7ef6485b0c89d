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
  // Lets armies run up to the stage, and calls `onArrived` when they are there.
  void playAttack(const Handler<void()>& onArrived);
  void leave();

 private:
  struct Box {
    Node& root;
    Button& btn = root.find("btn");
    Effect* glow = nullptr;
  };
  const DungeonModule& campaign() const { return module<DungeonModule>(); }
  TableName stageTable() const {
    return campaign().target().isChapter() ? ConfigData::EventConfig : ConfigData::AdventureEventConfig;
  }
  void showDungeon();
  void onDetails(const DungeonDetailInfo& info);
  void showBoxes();
  void showEnergyOrTries();  // chapters cost energy, adventures have a number of tries a day
  void onTriesAnswer(const ChallengeTimesAnswer& answer);
  void onFirstPass(const ResultAnswer& push);
  void onRoleChanged();
  float roadPercent(int place) const;  // how far the road is scrolled to show the stage at this place, in percent
  void onShowHandler() override;
  void onHideHandler() override { endAnimations(); }
  void endAnimations();
  void endAttack() { attackMask_.set(false); }
  void onModuleOpened(const std::string& opened);
  void drawCity(const CampaignStage& stage, int place, bool isOpen);
  void drawDrop(Node& city, const CampaignStage& stage);
  void pointAtNext(int place);
  void liftFog();
  void onCity(CampaignStage stage, const Tap& tap);
  void onBox(int number);
  void onBuy();
  void askForNextChapter(const EffectTurn& turn);
  void openHub();

  StageMap& map_ = StageMap::on(find("map"));
  std::vector<Box> boxes_ = findNumbered<Box>("strip/box", 3);
  StageAward award_{map_, find("strip")};
  int openStages_ = 0;
  int tappedPlace_ = 0;   // of the stage that the player is about to fight for
  TouchMask attackMask_;  // from the attack on, until the battle covers the map
};
