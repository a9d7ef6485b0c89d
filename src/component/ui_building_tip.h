// What one step of a building or a science takes, to be read. A tap closes it.
//
//   module().show<UIBuildingTip>(BuildingStep{type, 0});
#pragma once
#include "component/basic_panel.h"
#include "component/requirement.h"

struct BuildingStep {
  int type = 0, level = 0;  // from this level to the next
};
struct ScienceStep {
  int science = 0, level = 0;
};

class UIBuildingTip : public BasicPanel {
 public:
  static constexpr auto NAME = "UIBuildingTip";
  explicit UIBuildingTip(const PanelPlace& place);
  void onShow(const BuildingStep& step);
  void onShow(const ScienceStep& step);

 private:
  void fill(const std::string& name, int level, int time, const std::vector<Requirement>& requirements);
  void drawRequirement(RequirementRow& row, const Requirement& requirement, int) { row.show(requirement); }
  void close() { hide(); }

  Node& icon = find("icon");
  Text& nameTxt = find("nameTxt");
  Text& lvTxt = find("lvTxt");
  Text& timeTxt = find("timeTxt");
  Text& infoTxt = find("infoTxt");
  ListView& listView = find("listView");
};
