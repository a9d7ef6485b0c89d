// The day's military exploits. The bar runs on to what was won since the player last looked; the milestones on its way
// give boxes, which he opens one or five at a time.
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/exploit_bar.h"
#include "component/widget/question.h"
#include "game/proxy/world/map_military_proxy.h"
#include "platform/scene/button.h"

class Effect;

class MapMilitaryTaskPanel : public BasicComponent {
 public:
  explicit MapMilitaryTaskPanel(Node& place);
  void updateUI();
  void playGetAwardAnima(const ExploitRewards& answer);
  void stopBar();  // it stays where it is

 private:
  struct Milestone {
    Node& root;
    ProgressBar& light = root.find("full");
    Node& box = root.find("box");
    Text& boxes = root.find("box/num");
    Text& need = root.find("needTxt");
  };
  void showMilestones();
  void showBoxes(int num);  // how many wait to be opened
  void updateProgress(float percent);
  void playGetBoxAnima(int milestone);
  void onBox();
  void onBoxOpened();
  std::optional<Offer> resetExploitsOffer() const;

  std::vector<Milestone> milestones_;  // those that the present group has no use for are hidden
  ExploitBar scale_;
  double percent_ = 0;      // how far the bar stands now
  bool isOpening_ = false;  // the effect of an opened box is playing
  ProgressBar& bar_ = find("bar/progress");
  Node& light_ = find("bar/light");
  Node& imgCCBNode_ = find("imgCCBNode");  // the big box: a tap on it opens those that were won
  CheckBox& fiveCheck_ = find("fiveCheck");
  Effect& idleEffect_;  // over the big box, while none is being opened
};
