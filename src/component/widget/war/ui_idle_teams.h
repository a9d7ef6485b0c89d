// The teams of one side that stood ready at a town and didn't fight.
//
//   module().show<UIIdleTeams>(report.attackIdleTeamList);
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/war/city_war_proxy.h"

class UIIdleTeams : public BasicPanel {
 public:
  static constexpr auto NAME = "UIIdleTeams";
  explicit UIIdleTeams(const PanelPlace& place);
  void setSubject(const std::vector<TownIdleTeam>& teams);

 private:
  struct Line {
    Node& root;
    Node& own = root.find("own");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& legion = root.find("legionNameTxt");
    Text& power = root.find("capacityTxt");
  };
  void draw(Line& line, const TownIdleTeam& team);
};
