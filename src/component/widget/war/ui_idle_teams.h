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
  void onShow(const std::vector<TownIdleTeam>& teams);

 private:
  struct Line {
    Node& root;
    Node& own = root.find("own");
    Text &rank = root.find("rankTxt"), &name = root.find("nameTxt"), &legion = root.find("legionNameTxt"),
         &power = root.find("capacityTxt");
  };
  void draw(Line& line, const TownIdleTeam& team);
};
