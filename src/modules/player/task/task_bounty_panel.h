// The bounties: five tasks with one to five stars, of which the player accepts one at a time. TaskProxy calls them the
// daily tasks.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "modules/player/task/task_points.h"

class TaskBountyPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TaskBountyPanel";
  explicit TaskBountyPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Node& stars = root.find("stars");
    Text& name = root.find("nameTxt");
    Text& progress = root.find("progressTxt");
    Button& accept = root.find("acceptBtn");
    Button& go = root.find("goBtn");
    Button& claim = root.find("claimBtn");
  };
  void onShowHandler() override { refresh(); }
  void refresh();
  void drawBounty(Line& line, const TaskInfo& task);
  void acceptBounty(int typeId);
  void onGo(const Row& task) { goToTask(*this, task); }
  void claimReward(int typeId);
  std::optional<Offer> replaceBountiesOffer() const;  // to replace all listed bounties
  std::optional<Offer> finishBountyOffer() const;
  std::optional<Offer> giveUpBountyOffer() const;

  Text& doneTodayTxt_ = find("top/numTxt");
  ListView& list_ = find("list");
  Node& foot_ = find("foot");
  Button& changeBtn_ = foot_.find("changeBtn");
  Button& giveUpBtn_ = foot_.find("giveUpBtn");
  Button& finishBtn_ = foot_.find("finishBtn");
};
