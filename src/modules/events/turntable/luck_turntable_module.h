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
  bool playTurntable(const LuckSpin& spin);
  void updateActivityInfoUI();
  void onShowHandler() override;
  void onSpin(int times);
  void onRecharge();
  void onStopped(int sector);
  void showRewards();
  void rest();

  std::vector<RewardItem> won_;
  std::vector<int> prizes_;  // rows of CurrentRewardConfig
  Node& outer = find("board/outer");
  Node& inner = find("board/inner");
  Node& needle = find("board/needle");
  Button& freeBtn = find("freeBtn");
  Button& rechargeBtn = find("rechargeBtn");
  Button& oneBtn = find("oneBtn");
  Button& tenBtn = find("tenBtn");
};

using LuckTurntableModule = ActivityScreenOf<ActivityDefine::LIMIT_LUCKTURNTABLE_ID, LuckTurntablePanel>;
