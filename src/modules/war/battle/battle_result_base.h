// What the results of all battles have in common: what was won, and the buttons to leave and to watch the battle again.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/war/battle_report.h"
#include "platform/scene/button.h"

class BattleResultBase : public BasicPanel {
 protected:
  explicit BattleResultBase(const PanelPlace& place);

  void showReplayButton(const BattleReport& report, bool isAllowed = true);
  void showRewards(const std::vector<RewardItem>& rewards);

  Button& replayBtn_ = find("mainPanel/replayBtn");
  Button& exitBtn_ = find("mainPanel/exitBtn");
  Node& rewardPanel_ = find("mainPanel/rewardPanel");

 private:
  void onExitBattleTouch(const Tap& tap);
  void hideModule() { module().hideSelf(); }
  void onReplayReq();
  int64_t battleId_ = 0;
  const float exitX_ = exitBtn_.x();  // where exitBtn_ lies when replayBtn_ is seen, too
};
