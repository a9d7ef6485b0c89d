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
    Text& time = root.find("timeTxt");  // how long the next upgrade takes
    Text& info = root.find("infoTxt");
    Node& clock = root.find("clockImg");
    Node& timeBar = root.find("timeBar");
    ProgressBar& bar = root.find("timeBar/bar");
    Text& left = root.find("timeBar/num");  // how long the running upgrade still takes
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
  void drawWork(Line& line);  // shows how far a running upgrade has come
  void showAutoBuild();

  void onTip(const Building& building);
  void onSpeedUp(const Building& building);
  void onField(int slot);
  std::optional<Offer> upgradeOffer(BuildingPos at) const;
  std::optional<Offer> cancelOffer(const RunningUpgrade& upgrade) const { return cancellingOffer(upgrade); }
  std::optional<Offer> moreTimeOffer() const;  // offers hours of automatic upgrades
  void onSwitch();

  ListView& list_ = find("list");
  Text& queueTxt_ = find("top/queueTxt");
  Text& vipTxt_ = find("top/vipTxt");
  Text& autoTxt_ = find("foot/infoTxt");
  Text& goldTxt_ = find("foot/goldTxt");
  Button& switchBtn_ = find("foot/switchBtn");
};
