// What opens over the map of a campaign: a stage with what can be won there, the team against it, and a star box.
#pragma once
#include "component/widget/army/sortie_panel.h"
#include "component/widget/army/ui_city_info_panel.h"
#include "modules/war/campaign/dungeon_module.h"

class DungeonCityInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DungeonCityInfoPanel";
  explicit DungeonCityInfoPanel(const PanelPlace& place);
  void setSubject(const CampaignStage& stage);

 private:
  void onDetails(const DungeonDetailInfo& details);
  void onGo(bool sweeps);
  void openSortie(bool sweeps);
  CampaignStage stage_;
  UICityInfoPanel info_{*this, find("info"), UICityInfoPanel::Kind::CAMPAIGN};
};

class DungeonCityPanel : public SortiePanel {
 public:
  static constexpr auto NAME = "DungeonCityPanel";
  explicit DungeonCityPanel(const PanelPlace& place);
  void setSubject(const CampaignStage& stage, bool sweeps);
  void fillBest() { sortie_.fillBest(); }  // for the guide
};

class DungeonRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DungeonRewardPanel";
  explicit DungeonRewardPanel(const PanelPlace& place);
  void setSubject(int boxNumber);  // counted from 1

 private:
  void draw();
  void onTake();
  int boxNumber_ = 0;
  Node& icons_ = find("icons");
  Button& takeBtn_ = find("takeBtn");
};
