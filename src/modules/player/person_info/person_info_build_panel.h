// The buildings of the home city that can still grow, those at work first, then the fields that are free; and the time
// for which the city builds by itself.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/city/work_questions.h"
#include "game/proxy/city/building_proxy.h"

class PersonInfoBuildPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PersonInfoBuildPanel";
  explicit PersonInfoBuildPanel(const PanelPlace& place);
  void update() override;

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& upgradeTime = root.find("timeTxt");
    Text& info = root.find("infoTxt");
    Node& clock = root.find("clockImg");
    Node& timeBar = root.find("timeBar");
    ProgressBar& bar = root.find("timeBar/bar");
    Text& timeLeft = root.find("timeBar/num");  // of the running upgrade
    Button& up = root.find("upBtn");
    Button& cancel = root.find("cancelBtn");
    Button& quick = root.find("quickBtn");
    Building building = {};
  };
  void onShowHandler() override;
  void onAfterActionHandler() override { onShowHandler(); }
  void refresh();
  void drawBuilding(Line& line, const Building& building);
  void drawField(Line& line);
  void drawProgress(Line& line);  // shows how far a running upgrade has come
  void showAutoBuild();

  void showBuildingTip(const Building& building);
  void speedUp(const Building& building);
  void chooseBuilding(int slot);
  std::optional<Offer> upgradeOffer(BuildingPos pos) const;
  std::optional<Offer> cancelOffer(const RunningUpgrade& upgrade) const { return cancelUpgradeOffer(upgrade); }
  std::optional<Offer> moreTimeOffer() const;  // offers hours of automatic upgrades
  void switchAutoBuild();

  ListView& list_ = find("list");
  Text& queueTxt_ = find("top/queueTxt");
  Text& vipTxt_ = find("top/vipTxt");
  Text& autoTxt_ = find("foot/infoTxt");
  Text& goldTxt_ = find("foot/goldTxt");
  Button& switchBtn_ = find("foot/switchBtn");
};
