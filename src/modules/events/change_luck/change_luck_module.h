// The fortune wheel: two wheels of prizes, each with draws that a recharge brings.
#pragma once
#include "component/widget/badge.h"
#include "component/widget/events/prize_wheel.h"
#include "game/proxy/events/change_luck_proxy.h"
#include "modules/events/activity_module.h"

class ChangeLuckPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "ChangeLuckPanel";
  explicit ChangeLuckPanel(const PanelPlace& place);

 private:
  struct WheelTab {
    Node& root;
    Button& button = root.find("btn");
    Node& chosen = root.find("chosen");
    Badge badge{root.find("badge")};
  };
  void updateUI();
  WinningsShown onDrawn(const FortuneDraw& draw);
  void startAnew() override;
  void onShowHandler() override;
  void onHideHandler() override { wheel_.rest(); }
  void onTab(int wheelNumber);
  void showWheel();
  void onDraw();
  void onWheelStopped();
  void showPrize();

  int wheelNumber_ = 1;  // of the wheel that is seen: 1 or 2
  int prizeId_ = 0;      // the row of CurrentRewardConfig that was drawn
  std::vector<WheelTab> tabs_ = findNumbered<WheelTab>("group", 2);
  PrizeWheel& wheel_ = find("wheel").getOrAttach<PrizeWheel>();
  Button& drawBtn_ = find("drawBtn");
  Button& freeBtn_ = find("freeBtn");
  Button& rechargeBtn_ = find("rechargeBtn");
};

using ChangeLuckModule = ActivityScreenOf<ActivityDefine::LIMIT_CHANGELUCK_ID, ChangeLuckPanel>;
