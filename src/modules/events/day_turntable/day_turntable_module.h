// The daily turntable: a tab with the wheel, and one with the ranking of those who won most points.
#pragma once
#include "component/widget/events/prize_wheel.h"
#include "game/proxy/events/day_turntable_proxy.h"
#include "modules/events/activity_rank_tab.h"

class DayTurntableModule : public ActivityModule {
 public:
  DayTurntableModule();
  std::optional<int64_t> points() const override { return proxy<TurnTableProxy>().recordOf(activityId()).jifen; }
};

class DayTurntablePanel : public RankedActivityPanel {
 public:
  static constexpr auto NAME = "DayTurntablePanel";
  explicit DayTurntablePanel(const PanelPlace& place);
};

class DayTurntableMainPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "DayTurntableMainPanel";
  explicit DayTurntableMainPanel(const PanelPlace& place);

 private:
  void startAnew() override;
  void onShowHandler() override;
  void onHideHandler() override { wheel_.rest(); }
  void spin(int times, const Tap& tap);
  void onWheelStopped();
  void showPrizes();
  void onInfo();
  WinningsShown onSpun(const TurnTableSpin& spin);
  void showCounts();

  std::vector<int> prizeIds_;  // the rows of CurrentRewardConfig that were drawn
  PrizeWheel& wheel_ = find("wheel").getOrAttach<PrizeWheel>();
  Node& buttonGlow_ = find("running");  // lies on the button that was pressed
};

using DayTurntableRankPanel = PageOf<ActivityRankTab, "DayTurntableRankPanel">;
