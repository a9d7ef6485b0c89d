// The luck turntable: eight prizes around a needle that turns to the one that was won.
#pragma once
#include "game/proxy/events/luck_turntable_proxy.h"
#include "modules/events/activity_module.h"

class LuckTurntablePanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "LuckTurntablePanel";
  explicit LuckTurntablePanel(const PanelPlace& place);

 private:
  static constexpr int SECTORS = 8;
  WinningsShown playTurntable(const LuckSpin& spin);
  void updateActivityInfoUI();
  void startAnew() override;
  void onShowHandler() override;
  void onSpin(int times);
  void onStopped(int sector);
  void showRewards();
  void resetNeedle();

  std::vector<RewardItem> rewards_;
  std::vector<int> prizeIds_;  // the rows of CurrentRewardConfig that are on the wheel
  Node& outerRing_ = find("board/outer");
  Node& innerRing_ = find("board/inner");
  Node& needle_ = find("board/needle");
  Button& freeBtn_ = find("freeBtn");
  Button& rechargeBtn_ = find("rechargeBtn");
  Button& oneBtn_ = find("oneBtn");
  Button& tenBtn_ = find("tenBtn");
};

using LuckTurntableModule = ActivityScreenOf<ActivityDefine::LIMIT_LUCKTURNTABLE_ID, LuckTurntablePanel>;
