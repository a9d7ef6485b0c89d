// Sends a team to help defend the city of another member of the legion.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/army/ui_team_mi_panel.h"
#include "component/widget/question.h"

class StationModule : public BasicModule {
 public:
  StationModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onStationed();
};

class StationPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "StationPanel";
  explicit StationPanel(const PanelPlace& place);
  void prepare(WorldTile tile);

 private:
  void onSend(const TeamSlots& team);
  std::optional<Offer> garrisonOffer(const TeamSlots& team) const;
  void onMarchTime(const MarchTime& answer);
  void closeIfCityMoved();

  WorldTile tile_;
  Id owner_;  // the owner of the city, if the map shows it
  UITeamMiPanel form_{*this, find("form")};
};
