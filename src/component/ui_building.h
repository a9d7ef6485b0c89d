// The home city's current building inside a panel: its level, what the next one takes, and what can be done. The
// panel's layout holds a "UIBuilding":
//
//   UIBuilding building{find("building"), *this};      // onShowHandler: building.updateInfo(); update: building.update();
//
// The guide finds its buttons at that panel, as upBtn and quickBtn.
#pragma once
#include "component/basic_panel.h"
#include "component/requirement.h"
#include "game/proxy/building_proxy.h"

class Effect;

class UIBuilding : public BasicComponent {
 public:
  UIBuilding(Node& layout, BasicPanel& host);
  void updateInfo();  // at every show; changes are shown by themselves
  void update();      // every second

 private:
  void refresh();
  void showInfo(Row level);
  void showState();
  void showWork(bool isUpgrading);
  void drawRequirement(RequirementRow& row, const Requirement& requirement, int index);

  enum class Quick { FREE, LEGION_HELP, POPUP };  // what the speed-up button does
  Quick quick() const;
  void onQuick();
  void openSpeedUp();

  void onUpgrade();
  void askForGold();
  void upgrade(BuildingProxy::PayType pay);
  void onCancel();
  void onDemolish();
  void onAdd(const Requirement& requirement);
  void goTo(const Requirement& building);

  BasicPanel& host_;
  Building building_;
  std::vector<Requirement> requirements_;
  int upTime_ = 0;  // seconds that the next level takes
  BuildingPos shownPos_;
  int shownLevel_ = 0;
  std::weak_ptr<Effect> work_;

  Sprite& buildingImg = find("topPanel/buildingImg");
  Text& nameTxt = find("topPanel/nameTxt");
  Text& lvTxt = find("topPanel/lvTxt");
  Text& countTxt = find("topPanel/countTxt");
  Text& timeTxt = find("topPanel/timeTxt");
  Node& downPanel = find("downPanel");
  Text& tipTxt = find("downPanel/tipTxt");
  ListView& listView = find("downPanel/listView");
  Node& timeBar = find("downPanel/timeBar");
  ProgressBar& bar = find("downPanel/timeBar/bar");
  Text& remainTxt = find("downPanel/timeBar/num");
  Button& upBtn = find("downPanel/upBtn");
  Button& quickBtn = find("downPanel/quickBtn");
  Button& cancelBtn = find("downPanel/cancelBtn");
  Button& demolishBtn = find("downPanel/demolishBtn");
};
