// Firecrackers: a tab with the six on their string, and one with what they bring.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/spring_squib_proxy.h"
#include "modules/events/activity_module.h"
#include "platform/scene/effect.h"
#include "platform/scene/text.h"

class SpringSquibPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "SpringSquibPanel";
  explicit SpringSquibPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class SpringSquibMainPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "SpringSquibMainPanel";
  explicit SpringSquibMainPanel(const PanelPlace& place);

 private:
  enum class Look { NONE, STILL, SWINGING, EXPLODING, OPENED };
  struct Squib {
    Node& root;
    Node& place = root.find("place");
    Node& reminder = root.find("reminder");
    Look look = Look::NONE;
  };
  struct Mark {
    Node& root;
    Text& num = root.find("numTxt");
    Node& spark = root.find("spark");
    Node& taken = root.find("taken");
  };
  WinningsShown afterKindle(const SquibKindled& kindled);
  void updateMainPanel();
  void startAnew() override;
  void onShowHandler() override { updateMainPanel(); }
  void onHideHandler() override { breakOffReveal(); }  // a firecracker may still be bursting
  void setLook(Squib& squib, Look look);
  void swing();
  void onSquib(int index);
  std::optional<Offer> rechargeOffer();
  void onExploded(int index);

  std::vector<RewardItem> rewards_;
  int nextToSwing_ = 0;  // index of a firecracker
  std::vector<Squib> squibs_ = findNumbered<Squib>("squib", SquibProxy::ALL);
  std::vector<Mark> marks_ = findNumbered<Mark>("bar/mark", SquibProxy::ALL);
  ProgressBar& bar_ = find("bar/bar");
  Node& runner_ = find("bar/runner");
};

class SpringSquibRewardPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "SpringSquibRewardPanel";
  explicit SpringSquibRewardPanel(const PanelPlace& place);

 private:
  struct Reward {
    Node& root;
    Text& title = root.find("titleTxt");
    Node& taken = root.find("taken");
  };
  void updateListView();
  void onShowHandler() override { updateListView(); }
  void renderItemPanel(Reward& row, const int& nth);
};

using SpringSquibModule = ActivityScreenOf<ActivityDefine::LIMIT_SPRING_SQUIB_ID, SpringSquibPanel>;
