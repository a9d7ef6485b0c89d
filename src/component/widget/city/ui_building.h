// A building of the home city inside a panel: its level, what the next one takes, and what can be done. The panel's
// layout holds a "UIBuilding":
//
//   UIBuilding building_{find("building"), *this};     // show(pos) at every show, update() every second
//
// The guide finds its buttons and marks at that panel.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/screen/effects.h"
#include "component/widget/city/requirement.h"
#include "component/widget/city/work_questions.h"
#include "game/proxy/city/building_proxy.h"

class UIBuilding : public BasicComponent {
 public:
  UIBuilding(Node& layout, BasicPanel& host);
  void show(BuildingPos at);  // later changes of the building show by themselves
  void update();
  bool isOpen() const { return host_.isOpen(); }

 private:
  void updateInfo();
  void showInfo(Row level);
  void showState();
  void showWork(bool on);
  Effect& play(std::string_view effect, Vec2 offset, const EffectOptions& options);
  // Whether the guide skips the step that speeds an upgrade up with an item, since there is nothing to pay.
  void letGuideSkipItemStep(bool on);
  void drawRequirement(RequirementRow& row, const Requirement& requirement);

  // A step to the next level, as the player saw it.
  struct Step {
    BuildingPos at;
    int level = 0;
    BuildingProxy::PayType pay = BuildingProxy::PayType::RESOURCE;
    bool operator==(const Step&) const = default;
  };
  // Whether the building is still at that level, idle, and without a request that has no answer yet.
  static bool canBeginOrSay(const Step& step);
  std::optional<Offer> nextLevelOffer(const BuildingPos& at);
  std::optional<Offer> goToBuildingOffer(const RewardItem& building);  // for a building whose level is too low
  std::optional<Offer> upgradeForGoldOffer(const Step& step);
  std::optional<Offer> endProtectionOffer(const Step& step);
  void confirmAndUpgrade(const Step& step);  // asks first if the upgrade ends the player's protection
  void upgrade(const Step& step);
  void onCancel(const Step& step);
  std::optional<Offer> cancelOffer(const RunningUpgrade& upgrade) const { return cancelUpgradeOffer(upgrade); }
  void onDemolish(const Step& step);
  std::optional<Offer> pullDownOffer(const Step& step);
  void onAdd(const Requirement& requirement);

  void onSpeedUp(const Step& step);
  void openSpeedUp();

  int secondsLeft() const;  // of the upgrade

  BasicPanel& host_;
  BuildingPos pos_;
  // A building that is gone stays until the panel closes.
  Building building_ = std::make_shared<BuildingInfo>();
  std::vector<Requirement> requirements_;
  int upTime_ = 0;  // seconds that the next level takes
  // What was drawn last. If its level has risen since, an effect is played.
  BuildingPos lastPos_;
  int lastLevel_ = 0;
  Effect* workEffect_ = nullptr;

  Node& topPanel_ = find("topPanel");
  Sprite& buildingImg_ = find("topPanel/buildingImg");
  Text& nameTxt_ = find("topPanel/nameTxt");
  Text& lvTxt_ = find("topPanel/lvTxt");
  Text& countTxt_ = find("topPanel/countTxt");
  Text& infoTxt_ = find("topPanel/infoTxt");
  Node& timePanel_ = find("topPanel/timePanel");
  Text& timeTxt_ = find("topPanel/timePanel/timeTxt");
  Node& maxLvTxt_ = find("maxLvTxt");
  Node& downPanel_ = find("downPanel");
  Text& tipTxt_ = find("downPanel/tipTxt");
  ListView& listView_ = find("downPanel/listView");
  Node& timeBar_ = find("downPanel/timeBar");
  ProgressBar& bar_ = find("downPanel/timeBar/bar");
  Text& remainTxt_ = find("downPanel/timeBar/num");
  Button& upBtn_ = find("downPanel/upBtn");
  Button& quickBtn_ = find("downPanel/quickBtn");
  Button& cancelBtn_ = find("downPanel/cancelBtn");
  Button& demolishBtn_ = find("downPanel/demolishBtn");
};
