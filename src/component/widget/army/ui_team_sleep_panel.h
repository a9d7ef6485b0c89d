// A sweep: the fight of a stage that was won before, again and again without being watched, up to ten times. One run
// follows the other as long as the server allows it and the player doesn't pause.
//
//   module().show<UITeamSleepPanel>(FightRequest{.type = BattleType::level, .id = stage, .infos = team});
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "game/winnings.h"

class UITeamSleepPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UITeamSleepPanel";
  explicit UITeamSleepPanel(const PanelPlace& place);
  void setSubject(const FightRequest& run);

 private:
  static constexpr int mostRuns = 10;
  enum class State { RUNNING, PAUSED, STOPPED, DONE };
  enum Stop { NO_ENERGY = 1, NO_SOLDIERS, NO_SILVER, NO_TIMES, BAG_FULL = 7 };  // as the server says it
  struct Result {
    Node& root;
    Text& title = root.find("titleTxt");
    Node& loading = root.find("loading");
    Node& content = root.find("content");
    Text& losses = root.find("content/lossTxt");
  };

  void onHideHandler() override;
  void update() override;
  void beginRun();
  WinningsShown onSwept(const SweepRun& run);
  void onLinkLost();
  void addResult(const SweepResult& result);
  void countDown();
  void showLastRun();
  void setState(State state);
  void onControl();
  void goOn();
  void onEnergyBought();
  void onTimes(const ChallengeTimesAnswer& answer);
  void askForTimes();

  DungeonTarget dungeon() const { return DungeonTarget::of(request_.type, request_.id); }

  FightRequest request_;
  State state_ = State::DONE;
  int runCount_ = 0;
  int stopReason_ = 0;  // the Stop that keeps it from going on; 0: none
  // The energy or challenges that were left when it stopped. With more of them it can go on.
  int timesAtStop_ = 0;
  // A run was ordered and has no answer yet. It may not even be sent.
  bool isRunDue_ = false;
  // The player is offered more challenges as soon as the server has named their price.
  bool wantsTimes_ = false;
  int countdown_ = 0;  // steps until the last run's result is shown
  Reveal reveal_;      // what that run has won
  Result* lastResult_ = nullptr;
  ListView& list_ = find("listView");
  Text& moneyTxt_ = find("curMoney");
  Text& timeTxt_ = find("timeTxt");
};
