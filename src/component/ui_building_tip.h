// What one step of a building or a science takes. Read only: a tap closes it.
//
//   module().show<UIBuildingTip>(BuildingPos{type}, 0);
#pragma once
#include "component/basic_panel.h"
#include "component/requirement.h"

class UIBuildingTip : public BasicPanel {
 public:
  static constexpr auto NAME = "UIBuildingTip";
  explicit UIBuildingTip(const PanelPlace& place);
  void onShow(int buildingType, int level);

 private:
  void close() { hide(); }
  void drawRequirement(RequirementRow& row, const Requirement& requirement, int) { row.show(requirement); }

  Node& icon = find("icon");
  Text& nameTxt = find("nameTxt");
  Text& lvTxt = find("lvTxt");
  Text& timeTxt = find("timeTxt");
  ListView& listView = find("listView");
};
